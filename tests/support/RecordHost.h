#pragma once

#include "missions/MissionLock.h"
#include "ranking/MissionRunHost.h"

/// Runs a mission from its record alone, in place of its window.
class RecordHost : public MissionRunHost {
public:
    /// Opens the mission file in a slot of its own. Throws RunTimeError when it is missing,
    /// unreadable or in use.
    explicit RecordHost(const QString &missionFile);
    ~RecordHost() override;
    Q_DISABLE_COPY_MOVE(RecordHost)

    int MissionIndex() const override { return m_slot; }
    QString ResultsDirText() const override;
    bool UpdateCheck() const override;
    bool ValidateAndSave() override;
    int EngineId(const QString &engineName) const override;
    void RunDatesChanged() override { Save(); }
    void CHANGEBUTTONSTATE(bool idle) override;
    void ReleaseResultsFolderLock() override { m_folderLock.ReleaseResultsFolderLock(); }
    /// Both throw RunTimeError: they are a window's work.
    bool uploadReports(RunOutcome &outcome) override;
    void SendEmail() override;

    bool WantsDeepSearch() const override { return false; }
    bool IsOtherMissionRunning() override { return false; }
    bool AnalyzeTopPages(RunOutcome &) override { return false; }
    bool PromptRetry() override { return true; }
    void EnableStart(bool) override { }
    void ShowWindow() override { }
    void GoTo(Place) override { }
    void PrepareConciseEmailReports() override { }
    void AbortEmail() override { }
    void ResultsButton_Click() override { }
    void CloseWindow() override { }
    void ReturnToCritic(bool) override { }

private:
    bool Save() const;

    MissionLock m_lock;
    ResultsFolderLock m_folderLock;
    int m_slot = -1;
};
