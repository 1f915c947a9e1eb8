#pragma once

#include "controls/MissionToolWindow.h"

/// The window of a submitter mission. A new one holds the user's defaults and is still hidden.
class frmSubmitter : public MissionToolWindow {
public:
    frmSubmitter();
    ~frmSubmitter() override;

    QString FileName() const override;
    /// After False the window has closed itself.
    bool OpenMission(const QString &path) override;
    /// Adds pages below the mission's domain, ticked, for every submission site.
    void AppendMission(const QStringList &pages);

    void mnuFileSave_Click() override;
    void mnuFileSaveAs_Click() override;
    void mnuFileDelete_Click() override;
    void mnuMissionStart_Click() override;
    void mnuMissionStop_Click() override;
    void mnuMissionViewResults_Click() override;
};
