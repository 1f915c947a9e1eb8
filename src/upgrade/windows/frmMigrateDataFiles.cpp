#include "upgrade/windows/frmMigrateDataFiles.h"

#include "controls/Boxes.h"
#include "controls/Layouts.h"
#include "platform/SameFile.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "platform/windows/CommonProcs.h"
#include "platform/windows/HelpTopics.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

using namespace Qt::StringLiterals;

namespace {
/// Missions will name it, and be run from anywhere.
QString FolderOf(const QLineEdit *box)
{
    const QString typed = CommonProcs::StripTrailingBackslash(box->text());
    return typed.isEmpty() ? typed : QFileInfo(typed).absoluteFilePath();
}

bool Refuse(QLineEdit *box, const QString &text)
{
    box->setFocus();
    Questions::Tell(text, u"Migration Manager"_s, Questions::Icon::Warning);
    return false;
}

/// Enter presses none of them: it lists the source folder.
QPushButton *Button(const QString &name, const QString &caption)
{
    auto *button = Named(new QPushButton(caption), name);
    button->setAutoDefault(false);
    return button;
}
} // namespace

void frmMigrateDataFiles::ShowMigrate(QWidget *owner, const QString &explanation,
                                      const MigrationChoices &proposal, const Migration &migrate)
{
    CommonProcs::ShowModal(new frmMigrateDataFiles(owner, explanation, proposal, migrate));
}

frmMigrateDataFiles::frmMigrateDataFiles(QWidget *owner, const QString &explanation,
                                         const MigrationChoices &proposal, const Migration &migrate)
    : QDialog(owner)
    , m_migrate(migrate)
    , txtSourcepath(Named(new QLineEdit(proposal.SourceFolder), u"txtSourcepath"_s))
    , lblMissions(Named(new QLabel, u"lblMissions"_s))
    , lstMissions(Named(new QListWidget, u"lstMissions"_s))
    , txtMissionDestinationFolder(
          Named(new QLineEdit(proposal.DestinationFolder), u"txtMissionDestinationFolder"_s))
    , txtReporterResultsFolder(
          Named(new QLineEdit(proposal.ReporterResultsFolder), u"txtReporterResultsFolder"_s))
    , txtSubmitterResultsFolder(
          Named(new QLineEdit(proposal.SubmitterResultsFolder), u"txtSubmitterResultsFolder"_s))
{
    Named(this, u"frmMigrateDataFiles"_s);
    setWindowTitle(u"Rankora Data Migration"_s);
    HelpTopics::ShowOnF1(this, 1352);
    NameFor(lstMissions, u"Mission files"_s);
    lstMissions->setSortingEnabled(true);
    lstMissions->setSelectionMode(QAbstractItemView::NoSelection); // all of them go

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(Named(Paragraph(explanation), u"lblCaption"_s));
    AddFolderRow(layout, txtSourcepath,
                 {u"Folder containing missions to migrate:"_s, u"cmdSelectSource"_s,
                  u"Select the mission source folder:"_s});
    layout->addWidget(lblMissions);
    layout->addWidget(lstMissions, 1);
    AddFolderRow(layout, txtMissionDestinationFolder,
                 {u"Mission destination folder:"_s, u"cmdSelectDestinationFolder"_s,
                  u"Select the folder to which you want to move/copy your mission files:"_s});
    AddFolderRow(layout, txtReporterResultsFolder,
                 {u"Version 3 Zevazezu Results Folder:"_s, u"cmdSelectReporterDir"_s,
                  u"Select the folder for Zevazezu results:"_s});
    AddFolderRow(layout, txtSubmitterResultsFolder,
                 {u"Version 3 Submitter Results Folder:"_s, u"cmdSelectSubmitterDir"_s,
                  u"Select the folder for Submitter results:"_s});
    layout->addWidget(Hint(u"Note: Other mission results will be copied to their default folders under the "
                           "version 3 application folder."_s));

    QPushButton *cmdCopyFiles = Button(u"cmdCopyFiles"_s, u"C&opy Files"_s);
    QPushButton *cmdMoveFiles = Button(u"cmdMoveFiles"_s, u"&Move Files"_s);
    QPushButton *cmdCancel = Button(u"cmdCancel"_s, u"&Cancel"_s);
    layout->addLayout(ButtonRow({}, {cmdCopyFiles, cmdMoveFiles, cmdCancel}));
    ConnectHandler(cmdCopyFiles, &QPushButton::clicked, this, [this] { Finish(false); });
    ConnectHandler(cmdMoveFiles, &QPushButton::clicked, this, [this] { Finish(true); });
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    ConnectHandler(txtSourcepath, &QLineEdit::editingFinished, this,
                   &frmMigrateDataFiles::RefreshMissionList);
    RefreshMissionList();
    resize(620, qMax(480, layout->totalHeightForWidth(620)));
}

void frmMigrateDataFiles::AddFolderRow(QVBoxLayout *layout, QLineEdit *box, const FolderRow &row)
{
    QPushButton *select = Button(row.ButtonName, u"Select..."_s);
    layout->addWidget(LabelAbove(box, row.Caption));
    layout->addLayout(BoxRow(box, {select}));
    ConnectHandler(select, &QPushButton::clicked, this, [this, box, prompt = row.Prompt] {
        if (BrowseInto(box, box->text(), prompt))
            RefreshMissionList();
    });
}

void frmMigrateDataFiles::RefreshMissionList()
{
    lstMissions->clear();
    lstMissions->addItems(MigrationChoices::MissionsIn(FolderOf(txtSourcepath)));
    lblMissions->setText(CommonProcs::FolderExists(FolderOf(txtSourcepath))
                             ? u"%1 mission files in this folder:"_s.arg(lstMissions->count())
                             : u"Mission files in this folder:"_s);
}

void frmMigrateDataFiles::Finish(bool move)
{
    if (!ValidateForm(move ? u"move"_s : u"copy"_s))
        return;
    setEnabled(false);
    m_migrate({.SourceFolder = FolderOf(txtSourcepath),
               .DestinationFolder = FolderOf(txtMissionDestinationFolder),
               .ReporterResultsFolder = FolderOf(txtReporterResultsFolder),
               .SubmitterResultsFolder = FolderOf(txtSubmitterResultsFolder),
               .MoveFiles = move,
               .Overwrite = m_overwrite});
    accept();
}

void frmMigrateDataFiles::reject()
{
    if (isEnabled())
        QDialog::reject();
}

bool frmMigrateDataFiles::ValidateForm(const QString &sAction)
{
    RefreshMissionList();
    if (!CommonProcs::FolderExists(FolderOf(txtSourcepath)))
        return Refuse(
            txtSourcepath,
            u"The source directory you specified does not exist. Please select a folder that contains "
            "the missions you wish to migrate."_s);
    if (CommonProcs::IsSameFile(FolderOf(txtSourcepath), FolderOf(txtMissionDestinationFolder)))
        return Refuse(txtMissionDestinationFolder,
                      u"The selected destination folder is the same as the selected source folder. Please "
                      "select a separate destination folder."_s);
    if (lstMissions->count() == 0)
        return Refuse(txtSourcepath,
                      u"The source directory you specified contains no missions. Please select a folder that "
                      "contains the missions you wish to migrate %1."_s.arg(sAction));
    if (!AskToOverwrite(sAction))
        return false;
    const std::pair<QLineEdit *, QString> folders[] = {
        {txtMissionDestinationFolder,
         u"The destination folder you selected is invalid. Please select a valid folder."_s},
        {txtReporterResultsFolder,
         u"The Zevazezu results folder you selected is invalid. Please select a valid folder."_s},
        {txtSubmitterResultsFolder,
         u"The submitter results folder you selected is invalid. Please select a valid folder."_s},
    };
    for (const auto &[box, refusal] : folders) {
        if (!CommonProcs::CreateFolderPath(FolderOf(box)))
            return Refuse(box, refusal);
    }
    return true;
}

bool frmMigrateDataFiles::AskToOverwrite(const QString &sAction)
{
    const QStringList there = MigrationChoices::MissionsIn(FolderOf(txtMissionDestinationFolder));
    const auto comesAgain = [this](const QString &name) {
        return !lstMissions->findItems(name, Qt::MatchFixedString).isEmpty();
    };
    m_overwrite = false;
    if (std::ranges::none_of(there, comesAgain))
        return true;
    enum { Keep = 1, Overwrite };
    const int answer = CommonProcs::CustomMessageBox().ShowCustom(
        u"One or more of the missions you are about to %1 already exist in the selected destination folder."_s
            .arg(sAction),
        u"Overwrite?"_s,
        {u"Do Not Overwrite Existing Files"_s, u"Overwrite/Update Existing Files"_s, u"Cancel"_s});
    m_overwrite = answer == Overwrite;
    return answer == Keep || answer == Overwrite;
}
