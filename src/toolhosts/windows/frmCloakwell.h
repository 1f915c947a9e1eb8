#pragma once

#include "toolhosts/windows/HostedToolWindow.h"

/// A mission of the page-code tool.
class frmCloakwell : public HostedToolWindow, private MissionUI::Events {
    Q_OBJECT
public:
    frmCloakwell();

    bool OpenMission(const QString &path) override { return ShowIfOpened(ctlMission->OpenMissionFile(path)); }

    MissionUI *const ctlMission;

private:
    void SetCaption(const QString &sCaption) override;
    void ShowStatus(const QString &text, double gaugeMaximum, bool keepGauge) override;
    void StateChanged() override;
    void ShowHelpID(int nId) override { ShowHelpTopic(nId); }
    void ShowHelpContents() override;
};
