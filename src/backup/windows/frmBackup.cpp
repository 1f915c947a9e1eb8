#include "backup/windows/frmBackup.h"

#include "backup/Backup.h"
#include "controls/Boxes.h"
#include "controls/Layouts.h"
#include "controls/MultiList.h"
#include "controls/TreeList.h"
#include "core/windows/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"
#include "platform/windows/HelpTopics.h"

#include <QBoxLayout>
#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QScopeGuard>
#include <QStackedWidget>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
/// The items of the tree, and the pages of their options.
enum Element { Missions, History, Scheduler };

QWidget *Panel(const QString &explanation, QWidget *option = nullptr)
{
    auto *panel = new QWidget;
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    layout->addWidget(Paragraph(explanation));
    if (option)
        layout->addWidget(option);
    layout->addStretch();
    return panel;
}

QGroupBox *Frame(const QString &name, const QString &caption, QWidget *content, int textNumber = 0)
{
    auto *frame = Named(new QGroupBox(caption), name, textNumber);
    (new QVBoxLayout(frame))->addWidget(content);
    NameFor(content, caption);
    return frame;
}

QLabel *Introduction()
{
    return Paragraph(GetLocalizedText(
        6318,
        u"It is highly recommended that you periodically create a %1 backup. The best place for it is "
        "another drive: a USB drive or a network folder. Select the destination folder below."_s,
        {{u"%1"_s, AppInfo::ProductName()}}));
}

QLabel *Instructions()
{
    return Paragraph(
        u"Now, select the elements of %1 that you want to back up. Clicking an element will display "
        "pertinent information and options in the frame to the right. When finished making your "
        "selection, click the Backup Now button."_s.arg(AppInfo::ProductName()));
}

QLabel *KeysNotice()
{
    QLabel *notice =
        Paragraph(u"Every backup also holds your settings and the keys of your stored passwords. "
                  "Keep it from other people."_s);
    QFont bold = notice->font();
    bold.setBold(true);
    notice->setFont(bold);
    return notice;
}

QLabel *Troubleshooting()
{
    return Hint(GetLocalizedText(6319,
                                 u"If the backup fails, make sure that the drive is mounted, that you may "
                                 "write to the folder, and that there is room for the new backup beside the "
                                 "last one."_s));
}
} // namespace

void frmBackup::Show()
{
    auto *form = GlobalModule::FindLoadedForm<frmBackup>();
    if (!form || form->IsUnloaded())
        form = new frmBackup;
    BackupSettings settings = form->Shown();
    settings.AddFoldersInUse();
    for (const BackupSettings::Folder &folder : std::as_const(settings.MissionFolders))
        form->AddFolder(folder);
    CommonProcs::ActivateForm(form);
}

bool frmBackup::ShowHelp()
{
    HelpTopics::Show(1351);
    return true;
}

frmBackup::frmBackup()
    : ToolWindow({12000, 7800, u"BackupWidth"_s, u"BackupHeight"_s})
    , txtBackupDrive(Named(new QLineEdit, u"txtBackupDrive"_s))
    , TreeList1(Named(new TreeList, u"TreeList1"_s))
    , fraOptions(Named(new QStackedWidget, u"fraOptions"_s))
    , lstFolders(Named(new MultiList, u"lstFolders"_s))
    , chkZipMissions(Named(new QCheckBox(u"Zip mission files to save space"_s), u"chkZipMissions"_s))
    , chkZipHistoryFiles(
          Named(new QCheckBox(u"Zip history data files to save space"_s), u"chkZipHistoryFiles"_s))
    , chkRemind(Named(new QCheckBox(u"Remind me to back up periodically"_s), u"chkRemind"_s, 23403))
{
    Named(this, u"frmBackup"_s);
    setWindowTitle(u"Backup Rankora"_s);
    auto *page = new QWidget;
    auto *layout = new QVBoxLayout(page);
    layout->setContentsMargins({});
    layout->addWidget(Named(Introduction(), u"lblNote"_s));
    layout->addLayout(BuildDestination());
    layout->addWidget(Named(Instructions(), u"lblNote2"_s));
    layout->addLayout(BuildSelection(), 1);
    layout->addWidget(Named(KeysNotice(), u"lblKeys"_s));
    layout->addWidget(
        Frame(u"Frame1"_s, u"Troubleshooting Help:"_s, Named(Troubleshooting(), u"lblHelp"_s), 23401));
    QVBoxLayout *whole = PageLayout(this);
    whole->addWidget(page, 1);
    whole->addLayout(BuildButtons());
    Load(BackupSettings::Load());
    InitChildForm(page);
}

QLayout *frmBackup::BuildDestination()
{
    auto *cmdSelect = Named(new QPushButton(u"&Select..."_s), u"cmdSelect"_s, 23404);
    ConnectHandler(cmdSelect, &QPushButton::clicked, this, [this] {
        BrowseInto(txtBackupDrive, txtBackupDrive->text(),
                   GetLocalizedText(6317, u"Select the folder to back up to:"_s));
    });
    QHBoxLayout *row = BoxRow(txtBackupDrive, {cmdSelect});
    row->insertWidget(0, Named(LabelFor(txtBackupDrive, u"Destination Folder:"_s), u"Label2"_s, 23416));
    return row;
}

QLayout *frmBackup::BuildSelection()
{
    auto *row = new QHBoxLayout;
    row->addWidget(Frame(u"Frame3"_s, u"Backup Selection: "_s, TreeList1), 1);
    row->addWidget(Frame(u"Frame2"_s, u"Options: "_s, fraOptions), 2);
    fraOptions->addWidget(BuildMissionOptions());
    fraOptions->addWidget(
        Panel(u"This option will back up all of the history data files associated with the missions being "
              "backed up from the folders you selected under the Mission Files option. These history "
              "files can be rather large!"_s,
              chkZipHistoryFiles));
    fraOptions->addWidget(
        Panel(u"This option will back up your list of scheduled events set up in the Rankora Scheduler."_s));

    const QString parent = u"Missions"_s;
    TreeList1->AddItem({.Description = u"Mission Files"_s, .ItemKey = parent, .CheckboxItem = true});
    TreeList1->AddItem(
        {.Description = u"History Data Files (Large!)"_s, .ParentKey = parent, .CheckboxItem = true});
    TreeList1->AddItem({.Description = u"Scheduler"_s, .ItemKey = u"Scheduler"_s, .CheckboxItem = true});
    TreeList1->SetParentChildrenUnifiedSelection(false); // the history has a tick of its own
    TreeList1->ExpandAll();
    TreeList1->SetCurrentIndex(Missions);
    ConnectHandler(TreeList1, &TreeList::Click, this,
                   [this] { fraOptions->setCurrentIndex(TreeList1->CurrentIndex()); });
    ConnectHandler(TreeList1, &TreeList::Checked, this, &frmBackup::TreeList1_Checked);
    return row;
}

QWidget *frmBackup::BuildMissionOptions()
{
    lstFolders->SetCheckBoxes(true);
    lstFolders->SetContentToolTips(true);
    lstFolders->AddColumn(u"Folder"_s);
    lstFolders->SetColumnAutosize(1, true);
    connect(lstFolders, &MultiList::GetCompareString, this, [](const QStringList &texts, QString &text) {
        text += u'\n' + QString::fromLatin1(texts.value(1).toUtf8().toHex()); // "Shop" and "shop" are two
    });

    auto *cmdAddFolder = Named(new QPushButton(u"&Add..."_s), u"cmdAddFolder"_s);
    auto *cmdRemoveFolder = Named(new QPushButton(u"&Remove"_s), u"cmdRemoveFolder"_s);
    ConnectHandler(cmdAddFolder, &QPushButton::clicked, this, [this] {
        const QString folder =
            CommonProcs::BrowseForFolder({}, this, u"Select a folder where your missions reside:"_s);
        if (!folder.isEmpty())
            AddFolder({folder});
    });
    ConnectHandler(cmdRemoveFolder, &QPushButton::clicked, this,
                   [this] { lstFolders->RemoveItem(lstFolders->CurrentIndex()); });
    const auto followList = [this, cmdRemoveFolder] {
        cmdRemoveFolder->setEnabled(lstFolders->CurrentIndex() > 0);
    };
    connect(lstFolders, &MultiList::Click, this, followList);
    connect(lstFolders, &MultiList::ItemAdded, this, followList);
    connect(lstFolders, &MultiList::ItemRemoved, this, followList);
    followList();

    auto *panel = new QWidget;
    auto *layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    layout->addWidget(LabelFor(lstFolders, u"Create a list of the folders where your missions reside:"_s));
    layout->addWidget(lstFolders, 1);
    layout->addLayout(BoxRow(chkZipMissions, {cmdAddFolder, cmdRemoveFolder}));
    return panel;
}

QLayout *frmBackup::BuildButtons()
{
    auto *cmdBackup = Named(new QPushButton(u"&Backup Now"_s), u"cmdBackup"_s, 23409);
    auto *cmdClose = Named(new QPushButton(u"&Close"_s), u"cmdClose"_s, 23408);
    ConnectHandler(cmdBackup, &QPushButton::clicked, this, &frmBackup::cmdBackup_Click);
    ConnectHandler(cmdClose, &QPushButton::clicked, this, &ToolWindow::Unload);
    return BoxRow(chkRemind, {cmdBackup, cmdClose});
}

void frmBackup::Load(const BackupSettings &settings)
{
    txtBackupDrive->setText(settings.BackupPath);
    TreeList1->SetSelected(Missions, settings.Missions);
    TreeList1->SetSelected(History, settings.History);
    TreeList1->SetSelected(Scheduler, settings.Scheduler);
    for (const BackupSettings::Folder &folder : settings.MissionFolders)
        AddFolder(folder);
    chkZipMissions->setChecked(settings.ZipMissions);
    chkZipHistoryFiles->setChecked(settings.ZipHistory);
    chkRemind->setChecked(settings.RemindToBackup);
}

BackupSettings frmBackup::Shown() const
{
    BackupSettings settings{.BackupPath = txtBackupDrive->text(),
                            .Missions = TreeList1->Selected(Missions),
                            .History = TreeList1->Selected(History),
                            .Scheduler = TreeList1->Selected(Scheduler),
                            .ZipMissions = chkZipMissions->isChecked(),
                            .ZipHistory = chkZipHistoryFiles->isChecked(),
                            .RemindToBackup = chkRemind->isChecked()};
    for (int row = 1; row <= lstFolders->Count(); ++row)
        settings.MissionFolders.append({lstFolders->Item(row, 1), lstFolders->Selected(row)});
    return settings;
}

void frmBackup::AddFolder(const BackupSettings::Folder &folder)
{
    lstFolders->AddItem(true, 0, {folder.Path});
    lstFolders->SetSelected(lstFolders->NewIndex(), folder.Selected);
}

void frmBackup::TreeList1_Checked(int item)
{
    if (item == Missions && !TreeList1->Selected(Missions))
        TreeList1->SetSelected(History, false);
    else if (item == History && TreeList1->Selected(History))
        TreeList1->SetSelected(Missions, true);
}

void frmBackup::cmdBackup_Click()
{
    EnableControls(false);
    const auto idleAgain = qScopeGuard([this] { EnableControls(true); });
    MakeBackup(Shown());
}

void frmBackup::EnableControls(bool enable)
{
    for (QWidget *control : findChildren<QWidget *>(Qt::FindDirectChildrenOnly))
        control->setEnabled(enable);
    GlobalModule::EnableCloseButton(this, enable);
    DisableAllFunctions(!enable);
}
