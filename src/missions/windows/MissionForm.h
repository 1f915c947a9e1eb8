#pragma once

#include "controls/MissionToolWindow.h"

/// The window of one ranking mission. For a mission file: `new MissionForm`, then OpenMission,
/// and Unload when that fails.
class MissionForm : public MissionToolWindow {
    Q_OBJECT
public:
    MissionForm();

    /// Shows the window of a new mission.
    static MissionForm *NewMission();

    bool OpenMission(const QString &path) override;

    void mnuFileSave_Click() override;
    void mnuFileSaveAs_Click() override;
    void mnuFileDelete_Click() override;
    void mnuMissionStart_Click() override;
    void mnuMissionViewResults_Click() override;
};
