#pragma once

#include "core/MailAfterRun.h"

class RunOutcome;

/// The window of a running mission, as its run sees it. Everything the run searches and
/// reports is in the mission's record; here is what only a window knows or does.
class MissionRunHost {
public:
    virtual ~MissionRunHost() = default;

    virtual int MissionIndex() const = 0;
    // Before a run

    /// The results folder as it stands in the window, which may not be saved yet.
    virtual QString ResultsDirText() const = 0;
    virtual bool UpdateCheck() const = 0;
    /// Checks the mission, brings the record up to date and saves it. False when it cannot run,
    /// after telling why: the user, or the run log when nobody is there.
    virtual bool ValidateAndSave() = 0;
    /// Whether these checks have settled that the top pages are analysed after the searches.
    virtual bool WantsDeepSearch() const = 0;
    /// The engine's position in the window's engine list, from 1; part of stored pages' names.
    virtual int EngineId(const QString &engineName) const = 0;
    /// Whether another window runs a mission, after telling the user.
    virtual bool IsOtherMissionRunning() = 0;

    // Look

    virtual void CHANGEBUTTONSTATE(bool idle) = 0;
    virtual void EnableStart(bool enabled) = 0;
    /// The record has new run dates. They are saved at once: should the run be killed, they still
    /// tell whose day its reports are.
    virtual void RunDatesChanged() = 0;
    virtual void ShowWindow() = 0;
    using Place = MailAfterRun::Place;
    virtual void GoTo(Place place) = 0;
    virtual void ReleaseResultsFolderLock() = 0;

    // What follows a run

    /// Copies the reports for the e-mail, before an upload can move them away.
    virtual void PrepareConciseEmailReports() = 0;
    /// False when the upload was not confirmed, which it enters into the outcome.
    virtual bool uploadReports(RunOutcome &outcome) = 0;
    /// Throws RunTimeError when the reports could not be sent.
    virtual void SendEmail() = 0;
    virtual void AbortEmail() = 0;
    virtual void ResultsButton_Click() = 0;
    /// Fetches and analyses top-ranked pages. False when it was stopped.
    virtual bool AnalyzeTopPages(RunOutcome &outcome) = 0;
    /// Asks, for 20 seconds, whether to run again after a lost connection.
    virtual bool PromptRetry() = 0;

    /// The run of a mission list, or of the page critic, is done with this window. It goes
    /// away later, never inside the call.
    virtual void CloseWindow() = 0;
    virtual void ReturnToCritic(bool stopped) = 0;
};
