/*
 * Runs a mission in a window around the tool's control, which reports back through the events that
 * the class implements. A mission opened for the mission list starts at once, and m_scheduled
 * remembers that the list waits for its outcome. Completion, a refused start and the closing of
 * the window each take the flag down as they report, so the list hears of one outcome only.
 */
#include "toolhosts/windows/frmTethermark.h"

#include "core/GlobalModule.h"
#include "core/windows/MainFormHost.h"
#include "missions/MissionList.h"
#include "toolhosts/windows/HostedTools.h"

#include <QAction>

using namespace Qt::StringLiterals;

frmTethermark::frmTethermark()
    : HostedToolWindow({u"Tether Mark Mission"_s, u"TKC"_s, u"tethermark3.hlp", 1})
    , TKC(HostedTools::Tethermark().MakeControl(*this))
{
    TethermarkApp &tool = HostedTools::Tethermark();
    tool.SetEditorPath(GlobalModule::GetWebPageEditorPath());
    // Turns a filter list into bare extensions: "*.htm;*.html" becomes "htm,html".
    tool.SetPageExtensions(GlobalModule::WebpageExtensions().remove(u'*').remove(u'.').replace(u';', u','));
    mnuMissionPause->setVisible(true);
    Host(TKC, {TKC->MinWidth(), TKC->MinHeight()});
}

bool frmTethermark::OpenMission(const QString &path)
{
    if (!ShowIfOpened(TKC->OpenMissionFile(path)))
        return false;
    // Set before RunMission, because events during the run, such as a refused start, look at the
    // flag to know whether the list must be told.
    m_scheduled = IsScheduled(path);
    if (m_scheduled)
        TKC->RunMission();
    return true;
}

void frmTethermark::SetStatus(const QString &text, double gaugeValue, double gaugeMaximum)
{
    GlobalModule::SetStatus(text, gaugeValue, gaugeMaximum);
}

void frmTethermark::StopDisabled()
{
    mnuMissionStop->setEnabled(false);
}

void frmTethermark::Resumed(bool Finishing)
{
    // A mission that resumes only to finish can be neither paused nor stopped any more.
    if (Finishing) {
        Stopping();
        return;
    }
    mnuMissionStop->setEnabled(true);
    ShowPaused(false);
}

void frmTethermark::Paused()
{
    mnuMissionPause->setEnabled(true);
    ShowPaused(true);
}

void frmTethermark::ShowPaused(bool paused)
{
    mnuMissionPause->setText(paused ? u"Unpause"_s : u"Pause"_s);
    mnuMissionPause->setData(mnuMissionPause->text());
}

void frmTethermark::Stopping()
{
    mnuMissionPause->setEnabled(false);
    StopDisabled();
}

void frmTethermark::MissionComplete()
{
    // The flag falls before Unload, so that Form_Unload does not report a completed mission as
    // failed.
    if (!std::exchange(m_scheduled, false))
        return;
    MissionList::EndEntry();
    Unload();
}

void frmTethermark::ShowResultsPage(const QString &address)
{
    MainFormHost::Current().OpenMissionResultsFile(address, this);
}

void frmTethermark::BeforeMissionStart(bool &Cancel)
{
    HostedToolWindow::BeforeMissionStart(Cancel);
    // The base class decides about Cancel first. Only a refusal while this window is idle ends the
    // scheduled run.
    if (Cancel && IsIdle())
        FailIfScheduled(u"Another mission is running."_s);
}

QString frmTethermark::DeleteQuestion() const
{
    return u"Are you sure you want to permanently delete '%1'? The mission window will also be closed."_s;
}

void frmTethermark::Form_Unload()
{
    FailIfScheduled(u"The mission's window was closed before its end."_s);
}

void frmTethermark::FailIfScheduled(const QString &why)
{
    if (std::exchange(m_scheduled, false))
        MissionList::FailEntry(why);
}
