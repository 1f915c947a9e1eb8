#pragma once

#include "missions/windows/MissionCommandWindow.h"
#include "toolhosts/windows/ToolControls.h"

/// A window around the control of a separately installed tool, which does all the work and knows
/// whether it runs. The window gives it the suite's commands and rules.
class HostedToolWindow : public MissionCommandWindow, protected virtual MissionControl::Events {
    Q_OBJECT
public:
    QString FileName() const override { return m_control->FileName(); }
    bool IsIdle() const override { return !m_running; }
    bool ShowHelp() override;

protected:
    struct Tool {
        QString Caption;
        QString ControlName;
        QStringView HelpFile;
        int HelpTopic;
        Size WindowSize{};
    };
    explicit HostedToolWindow(Tool tool);
    /// Ends the constructor. The window is still hidden.
    void Host(MissionControl *control, QSize leastTwips = {});
    /// The end of OpenMission.
    bool ShowIfOpened(bool opened);

    void ShowRunning(bool running);
    void ShowModified(bool modified);
    void ShowHelpTopic(int topic) const;
    /// With "%1" for the mission's file.
    virtual QString DeleteQuestion() const;
    /// The mission's file is gone: there is nothing to ask about any more.
    virtual void MissionDeleted() { }

    void BeforeMissionStart(bool &Cancel) override;
    void SetCaption(const QString &sCaption) override { setWindowTitle(sCaption); }
    bool Form_QueryUnload() override;

private:
    void CloseClick() override { Unload(); }
    void AddFileToMRU(const QString &sFileName) override;

    void mnuFileSave_Click() override { m_control->SaveMission(); }
    void mnuFileSaveAs_Click() override { m_control->SaveMissionAs(); }
    void mnuFileDelete_Click() override;
    void mnuMissionStart_Click() override;
    void mnuMissionStop_Click() override { m_control->StopMission(); }
    void mnuMissionViewResults_Click() override { m_control->ViewResults(); }

    const Tool m_tool;
    MissionControl *m_control = nullptr;
    bool m_running = false;
};

/// Lets the control fill the window, which is never too small for it.
void FillWithControl(QWidget *window, QWidget *control, QSize leastTwips);
