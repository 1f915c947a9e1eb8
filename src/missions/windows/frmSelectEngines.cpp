#include "missions/windows/frmSelectEngines.h"

#include "controls/CmDialog.h"
#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "engines/windows/EngineList.h"
#include "missions/PickedEngines.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "platform/SettingsFile.h"
#include "platform/windows/CommonProcs.h"

#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
/// A numbered copy, "Shop.mis2", is one as well.
bool IsMissionFile(const QString &path)
{
    return path.right(5).contains(".mis"_L1, Qt::CaseInsensitive);
}
} // namespace

frmSelectEngines::frmSelectEngines(QWidget *owner)
    : QDialog(owner)
    , EngineList1(Named(new EngineList, u"EngineList1"_s))
    , cmdOK(Named(new QPushButton(u"&Update"_s), u"cmdOK"_s, 26102))
    , cmdCancel(Named(new QPushButton(u"&Close"_s), u"cmdCancel"_s, 26103))
{
    Named(this, u"frmSelectEngines"_s, 26100);
    setWindowTitle(u"Select Engines for Multiple Missions"_s);
    EngineList1->SetCaption({});
    EngineList1->SetSubmitOneVisible(false);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(Named(
        Paragraph(
            u"You may globally change the selected engines for one or more Zevazezu missions that you've "
            "created.  Select the engines below that you wish to have selected in the missions you will "
            "designate on the next screen.  Any engines you do not select will be de-selected in the "
            "updated missions."_s),
        u"lblInstructions"_s, 7200));
    layout->addWidget(EngineList1, 1);
    layout->addLayout(ButtonRow({}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);
    Localisation::ApplyFormFonts(this);

    ConnectHandler(cmdOK, &QPushButton::clicked, this, &frmSelectEngines::cmdOK_Click);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);

    EngineList1->InitRankingEngines();
    EngineList1->setFocus();
    setMinimumSize(sizeHint()); // wrapped instructions count only here
}

void frmSelectEngines::cmdOK_Click()
{
    const QStringList engines =
        CommonProcs::Tokens(EngineList1->SelEngineList(), EngineList1->ListDelimiter());
    if (engines.isEmpty()) {
        Questions::Tell(7201, u"At least one engine must be selected."_s, 7202, u"Select Engines"_s);
        return;
    }
    if (!DisplayHelpMessage())
        return;
    const QStringList missions = SelectMissions();
    if (missions.isEmpty())
        return;
    const QString question = GetLocalizedText(
        7205,
        u"%1 missions will now be updated to include exactly %2 total engines.  Any engines "
        "not in your selected list will be de-selected.  Continue?"_s,
        {{u"%1"_s, QString::number(missions.size())}, {u"%2"_s, QString::number(engines.size())}});
    if (!Questions::Confirm(question, GetLocalizedText(9748, u"Continue?"_s), Questions::Icon::Question,
                            false))
        return;

    UpdateMissionFiles(missions, engines);
    EngineList1->StorePreferredRankingEngines();
    EngineList1->UnselectAll();
    cmdCancel->setFocus();
}

bool frmSelectEngines::DisplayHelpMessage() const
{
    const QString section = u"Application"_s;
    const QString key = u"NoSelectEnginesHelpMessage"_s;
    if (SettingsFile::Read(section, key) == "TRUE"_L1)
        return true;
    CommonProcs::CustomMessageBox box;
    box.CheckBoxText = GetLocalizedText(7620, u"Do not remind me again."_s);
    const int answer = box.ShowCustom(
        GetLocalizedText(
            7208,
            u"On the next window you will be able to select one or more missions to update.  You may hold "
            "the CTRL key down to highlight more than one mission file in the same directory.  Hold the "
            "SHIFT key down and click the first mission file and then keep SHIFT pressed and click the last "
            "mission file in the list in order to highlight ALL the missions for the selected directory."_s),
        GetLocalizedText(7209, u"Select Missions Instructions"_s),
        {GetLocalizedText(4893, u"&OK"_s), GetLocalizedText(3220, u"&Cancel"_s)});
    if (box.CheckBoxValue)
        SettingsFile::Write(section, key, u"TRUE"_s);
    return answer == 1;
}

QStringList frmSelectEngines::SelectMissions()
{
    const QString filter = GetLocalizedText(4607, u"Zevazezu Mission Files (*.mis)|*.mis"_s);
    for (;;) {
        const QStringList paths = CmDialog::ShowOpenSeveral(
            this,
            {.DialogTitle = GetLocalizedText(7210, u"Select missions to update."_s) + ".."_L1,
             .Filter = filter,
             .InitDir = GlobalModule::LastFolder});
        const auto wrong = std::find_if_not(paths.begin(), paths.end(), IsMissionFile);
        if (wrong == paths.end())
            return paths;
        Questions::Tell(
            GetLocalizedText(7203,
                             u"Sorry, %1 does not appear to be a Zevazezu mission file. Please select "
                             "again."_s,
                             {{u"%1"_s, *wrong}}),
            GetLocalizedText(7204, u"Bad file type selected"_s), Questions::Icon::Warning);
    }
}

void frmSelectEngines::UpdateMissionFiles(const QStringList &missions, const QStringList &engines) const
{
    QStringList failed;
    for (const QString &mission : missions)
        if (!MissionModule::PickEnginesInFile(mission, engines))
            failed.append(mission);
    const QString title = GetLocalizedText(7207, u"Finished"_s);
    if (failed.isEmpty())
        Questions::Tell(GetLocalizedText(7206, u"Selected missions have been updated."_s), title);
    else
        Questions::Tell(u"These missions could not be updated. They may be open in another window:\r\n"_s
                            + failed.join(u"\r\n"_s),
                        title, Questions::Icon::Warning);
}
