#include "toolhosts/windows/HostedToolWindow.h"

#include "core/OpenFileRegistry.h"
#include "core/windows/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "toolhosts/windows/HostedTools.h"

#include <QAction>
#include <QShortcut>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using GlobalModule::PixelsFromTwips;

void FillWithControl(QWidget *window, QWidget *control, QSize leastTwips)
{
    if (leastTwips.isValid())
        control->setMinimumSize(PixelsFromTwips(leastTwips.width()), PixelsFromTwips(leastTwips.height()));
    (new QVBoxLayout(window))->addWidget(control);
}

HostedToolWindow::HostedToolWindow(Tool tool)
    : MissionCommandWindow(tool.WindowSize)
    , m_tool(std::move(tool))
{
    setWindowTitle(m_tool.Caption);
    // Before the control sees the key.
    auto *escape = new QShortcut(Qt::Key_Escape, this);
    escape->setContext(Qt::WidgetWithChildrenShortcut);
    ConnectHandler(escape, &QShortcut::activated, this, &ToolWindow::Unload);
}

void HostedToolWindow::Host(MissionControl *control, QSize leastTwips)
{
    m_control = control;
    control->setObjectName(m_tool.ControlName);
    FillWithControl(this, control, leastTwips);
    ShowRunning(false);
    InitChildForm();
}

bool HostedToolWindow::ShowIfOpened(bool opened)
{
    if (opened)
        Present();
    else
        Unload();
    return opened;
}

bool HostedToolWindow::ShowHelp()
{
    ShowHelpTopic(m_tool.HelpTopic);
    return true;
}

void HostedToolWindow::ShowHelpTopic(int topic) const
{
    HostedTools::ShowHelp(m_tool.HelpFile, topic);
}

void HostedToolWindow::ShowRunning(bool running)
{
    m_running = running;
    for (QAction *command : {mnuFileSave, mnuFileSaveAs, mnuMissionStart, mnuMissionViewResults})
        command->setEnabled(!running);
    for (QAction *command : {mnuMissionPause, mnuMissionStop})
        command->setEnabled(running);
    DisableAllFunctions(running);
}

void HostedToolWindow::ShowModified(bool modified)
{
    mnuFileSave->setEnabled(modified);
}

void HostedToolWindow::AddFileToMRU(const QString &sFileName)
{
    OpenFileRegistry::RegisterSavedFile(sFileName);
}

void HostedToolWindow::BeforeMissionStart(bool &Cancel)
{
    if (modRankora::IsMissionRunning(!GlobalModule::UnattendedRun))
        Cancel = true;
}

void HostedToolWindow::mnuMissionStart_Click()
{
    bool cancel = false;
    BeforeMissionStart(cancel);
    if (!cancel)
        m_control->StartMission();
}

QString HostedToolWindow::DeleteQuestion() const
{
    return u"Are you sure you want to permanently delete\r\n%1?\r\nThe mission window will also be closed."_s;
}

void HostedToolWindow::mnuFileDelete_Click()
{
    const QString path = FileName();
    if (path.isEmpty()) {
        Questions::Tell(u"Cannot delete this mission!\r\nIt has not yet been saved to disk."_s,
                        u"No Mission File"_s, Questions::Icon::Warning);
        return;
    }
    if (!Questions::Confirm(DeleteQuestion().arg(path), u"Delete Mission"_s, Questions::Icon::Question,
                            false))
        return;
    CommonModule::RemoveFile(path);
    OpenFileRegistry::CheckFile(path);
    MissionDeleted();
    Unload();
}

bool HostedToolWindow::Form_QueryUnload()
{
    bool cancel = false;
    m_control->QueryUnload(cancel);
    if (!cancel)
        m_running = false; // it holds up no other mission while it waits to be deleted
    return !cancel;
}
