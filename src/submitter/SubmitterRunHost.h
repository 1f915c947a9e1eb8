#pragma once

#include "submitter/SubmitterPage.h"

class RunOutcome;
struct SubmitterMission;

/// The window of a submitter mission, as its run sees it. The run itself tells the user, writes
/// the run log, and empties the mission's entry of an unattended list however it ends.
class SubmitterRunHost {
public:
    virtual ~SubmitterRunHost() = default;

    /// The run changes LastRunDate and VerifyPageExists in it, and then calls RunChangedMission.
    virtual SubmitterMission &Mission() = 0;
    virtual QString FileName() const = 0;
    /// The list's rows, the recommended ones too. They keep their places while a run lasts.
    virtual SubmitterPages Rows() const = 0;
    /// One of them, from 1.
    virtual SubmitterPage Row(int row) const = 0;

    // Before a run

    /// Whether another window runs a mission, after telling the user.
    virtual bool IsOtherMissionRunning() = 0;
    /// Checks the mission, brings the record up to date (with EnsureMissionID) and saves it when it
    /// has changed. False when it cannot run: a user has been told why, and for the run log of an
    /// unattended run `why` says it. The results folder is the run's own business.
    virtual bool ValidateAndSave(QString &why) = 0;
    virtual bool UpdateCheck() const = 0;

    // What the run changes; each leaves the mission modified

    /// The row, from 1, lost its tick, or became not applicable too.
    virtual void RowChanged(int row, const SubmitterPage &page) = 0;
    /// Show the record's LastRunDate and VerifyPageExists.
    virtual void RunChangedMission() = 0;
    /// `quiet`: during the run, without a word in the status bar.
    virtual void SaveMission(bool quiet) = 0;

    // Look

    /// Stop is possible while `running` with `enableStop`.
    virtual void SETSTATE(bool running, bool enableStop) = 0;
    enum class Place { Results, PageList, OutputPath, UploadAndMail };
    virtual void GoTo(Place place) = 0;

    // What follows a run

    /// Throws RunTimeError when the report could not be sent; the run tells what happened.
    virtual void SendEmail() = 0;
    /// Stop was pressed inside SendEmail.
    virtual void AbortEmail() = 0;
    /// Tells its own failures, and enters them into the outcome.
    virtual void uploadReports(RunOutcome &outcome) = 0;
    virtual void mnuMissionViewResults_Click() = 0;
    /// The unattended list is done with this window. It goes away later, never inside the call,
    /// and asks nothing.
    virtual void CloseWindow() = 0;
};
