#pragma once

#include "toolhosts/windows/HostedToolWindow.h"

/// A mission of the link tool, the only one of the hosted tools that runs unattended.
class frmTethermark : public HostedToolWindow, private TethermarkCtl::Events {
    Q_OBJECT
public:
    frmTethermark();

    bool OpenMission(const QString &path) override;

    TethermarkCtl *const TKC;

private:
    void SetState(bool running) override { ShowRunning(running); }
    void SetStatus(const QString &text, double gaugeValue, double gaugeMaximum) override;
    void SetModified(bool modified) override { ShowModified(modified); }
    void StopDisabled() override;
    void Resumed(bool Finishing) override;
    void Paused() override;
    void Stopping() override;
    void MissionComplete() override;
    void ShowResultsPage(const QString &address) override;
    void BeforeMissionStart(bool &Cancel) override;

    void mnuMissionPause_Click() override { TKC->PauseMission(); }
    QString DeleteQuestion() const override;
    void MissionDeleted() override { TKC->SetModified(false); }
    void Form_Unload() override;

    void ShowPaused(bool paused);
    /// The mission list would wait for it for ever.
    void FailIfScheduled(const QString &why);

    bool m_scheduled = false; ///< the mission list waits for its end
};
