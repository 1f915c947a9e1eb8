/*
 * Starts update checks for the main window and is the host that UpdateRun works with. GetUpdates
 * runs a check at once or hands it to Postpone, whose timer calls GetUpdates again when no mission
 * is running. The overrides lock and unlock the window around the work, save open forms and report
 * the versions of installed tools.
 */
#include "shell/windows/ProductUpdates.h"

#include "core/UpdateSite.h"
#include "core/windows/GlobalModule.h"
#include "missions/windows/MissionToolWindow.h"
#include "platform/ConnectHandler.h"
#include "shell/windows/MissionKinds.h"
#include "shell/windows/NetscapeDDEModule.h"
#include "shell/windows/Toolbar.h"
#include "toolhosts/windows/HostedTools.h"
#include "updates/UpdateRun.h"

#include <QApplication>
#include <QMainWindow>
#include <QMenuBar>
#include <QScopedValueRollback>

using namespace Qt::StringLiterals;

namespace {
constexpr int LookAgainMs = 500;

/// It walks through its rules while events run: they must not be loaded anew meanwhile.
bool IsCriticRunning()
{
    return std::ranges::any_of(GlobalModule::LoadedForms(), [](const QWidget *form) {
        const auto *mission = qobject_cast<const MissionToolWindow *>(form);
        const MissionKind *kind = MissionKinds::OfWindow(form);
        return mission && !mission->IsIdle() && kind && kind->Type == MissionType::Critic;
    });
}
} // namespace

ProductUpdates::ProductUpdates(QMainWindow &frame, Toolbar &toolbar)
    : QObject(&frame)
    , m_frame(frame)
    , m_toolbar(toolbar)
{
    // Stopping only raises this flag; nothing in this class breaks off the run itself.
    connect(&toolbar, &Toolbar::StopDownload, this, [this] { StoppedFromEXEUpload = true; });
}

void ProductUpdates::GetUpdates(bool bConnect, bool bVerbose, bool bGetBulletin)
{
    if (m_running)
        return;
    // Without bVerbose it is the mission itself that asks, before it has begun.
    const bool mustWait = bVerbose ? modRankora::IsMissionRunning(false) : IsCriticRunning();
    // With no update site set there is no waiting, and the run goes ahead at once.
    if (mustWait && UpdateSite::IsSet())
        return Postpone(bConnect, bVerbose, bGetBulletin);
    // Falls back to false however the run is left, so that later checks are not shut out.
    const QScopedValueRollback running(m_running, true);
    UpdateRun(*this).GetUpdates(bConnect, bVerbose, bGetBulletin);
}

void ProductUpdates::Postpone(bool bConnect, bool bVerbose, bool bGetBulletin)
{
    // Drops the request that was waiting before: only the latest one is carried out, and only
    // once.
    m_waiting.disconnect(this);
    ConnectHandler(&m_waiting, &QTimer::timeout, this, [=, this] {
        // Stricter than the test that led here: a check held up by the Critic alone now waits for
        // every mission, and for open modal dialogs too.
        if (modRankora::IsMissionRunning(false) || QApplication::activeModalWidget())
            return;
        // Must come before the call: GetUpdates may postpone again, and stopping afterwards would
        // cancel that new wait.
        m_waiting.stop();
        GetUpdates(bConnect, bVerbose, bGetBulletin);
    });
    m_waiting.start(LookAgainMs);
    if (bVerbose)
        Questions::Tell(u"The check for updates will begin when the running mission has ended."_s,
                        m_frame.windowTitle());
}

void ProductUpdates::DisableAllFunctions(bool disabled)
{
    // Read before anything is disabled, because a disabled widget loses the focus. The guarded
    // pointer turns null if the widget is deleted meanwhile.
    if (disabled)
        m_focus = m_frame.focusWidget();
    m_frame.menuBar()->setEnabled(!disabled);
    m_frame.centralWidget()->setEnabled(!disabled);
    m_toolbar.setEnabled(!disabled);
    if (disabled)
        return;
    MainFormHost::Current().UpdateCommands(); // the menu bar has enabled all its menus with itself
    if (m_focus)
        m_focus->setFocus();
}

void ProductUpdates::UpdateToolbarFromMenus()
{
    // While a program download runs, the toolbar alone is enabled again, so that its StopDownload
    // can be reached in the locked window.
    m_toolbar.setEnabled(GlobalModule::ProgramDownloadRunning);
    m_toolbar.Refresh();
}

bool ProductUpdates::OpenURL(const QString &address)
{
    return NetscapeDDEModule::OpenURL(address);
}

bool ProductUpdates::SaveAllOpenForms()
{
    for (QWidget *form : GlobalModule::LoadedForms()) {
        // Only a hosted tool knows whether it has anything to save.
        const auto *own = qobject_cast<MissionToolWindow *>(form);
        // Own windows are saved only if changed; hosted ones get the Save command regardless.
        if (const auto *mission = qobject_cast<MissionCommandWindow *>(form);
            mission && (!own || own->DataChanged()))
            mission->mnuFileSave->trigger();
    }
    // After a full disk or a cancelled dialog; the program's end would drop these without asking.
    return std::ranges::all_of(GlobalModule::LoadedForms(), [](QWidget *form) {
        auto *mission = qobject_cast<MissionToolWindow *>(form);
        // A window still changed after saving must agree to unload. The first refusal ends the
        // search and gives false.
        return !mission || !mission->DataChanged() || mission->Unload();
    });
}

// Each host is asked only after its tool is known to be available; otherwise the result is empty.
std::optional<VersionNumber> ProductUpdates::ToolVersion(Tool tool) const
{
    if (tool == Tool::Tethermark && GlobalModule::IsTethermarkAvailable())
        return Versions::FromNumber(HostedTools::Tethermark().Version());
    if (tool == Tool::Tagsmith && GlobalModule::IsTagsmithAvailable())
        return Versions::FromNumber(HostedTools::Tagsmith().Version());
    if (tool == Tool::Cloakwell && GlobalModule::IsCloakwellAvailable())
        return Versions::FromNumber(HostedTools::Cloakwell().Version());
    return {};
}

void ProductUpdates::TERMINATEPROGRAM(bool forceSave)
{
    GlobalModule::TERMINATEPROGRAM(forceSave);
}
