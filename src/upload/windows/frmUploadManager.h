#pragma once

#include "controls/MissionToolWindow.h"

/// The window in which an upload mission is edited and run. It starts hidden, with a new mission.
class frmUploadManager : public MissionToolWindow {
    Q_OBJECT
public:
    frmUploadManager();
    ~frmUploadManager() override;

    QString FileName() const override;
    bool OpenMission(const QString &path) override;

    /// Presets the new mission to publish the reports that a ranking mission writes there.
    void PresetRankingReports(const QString &folder);
    void PresetSubmitterReports(const QString &folder);

    struct Outcome {
        bool Opened = false; ///< else the reason has been told or logged
        bool UploadCompleted = false;
        QString Status{}; ///< the last text of StatusChanged; empty without one
    };
    /// Runs the upload mission of a ranking or submitter mission in a window of its own and returns
    /// when it has ended. The window stays only to show an upload that did not complete. In an
    /// unattended run the rows go to the log under the current entry, which stays in the list.
    static Outcome UploadAfterRun(const QString &path);

    /// Returns when the run has ended. During a run it asks that one to stop.
    void StartUpload(bool bSuppressInfoMsgs);
    /// Whether the last run sent all its files to the server.
    bool UploadCompleted() const;

    void mnuFileSave_Click() override;
    void mnuFileSaveAs_Click() override;
    void mnuFileDelete_Click() override;
    void mnuMissionStart_Click() override;
    void mnuMissionStop_Click() override;
    void mnuMissionViewResults_Click() override;

signals:
    /// How a run went, in a few words, for the mission window that uses this one.
    void StatusChanged(const QString &text);
    /// The name is empty when the mission was never saved.
    void Closed(const QString &fileName);
};
