#pragma once

#include "engines/EngineClass.h"
#include "missions/MissionDataType.h"

/// A mission and its finished run, as the results engine and the report writers see them.
/// The mission's window, a run without one and tests stand behind it.
class ReportMission {
public:
    virtual ~ReportMission() = default;

    virtual int MissionIndex() const = 0;
    MissionDataType &Record() const { return *GlobalModule::MissionRecords.at(MissionIndex()); }

    virtual const SearchJobs &MasterSearchList() const = 0;
    /// True under the IDString of each search that succeeded.
    virtual const CCollectionEx<bool> &SuccessfulSearches() const = 0;
    /// A search was measured, or it failed: its pages did not all come, or could not be read.
    /// The second is known once ResultsRun has extracted them.
    bool HasFailed(const EngineClass &search) const
    {
        return !search.FailureReason.isEmpty() || !SuccessfulSearches().Exists(search.IDString());
    }
    QList<SearchJob> FailedSearches() const
    {
        QList<SearchJob> searches = MasterSearchList().Items();
        searches.removeIf([this](const SearchJob &search) { return !HasFailed(*search); });
        return searches;
    }

    /// The lines about searches as the run left them, for the log report.
    virtual QStringList ProgressLines() const = 0;
    /// The IDString of the search that such a line tells of; empty without one.
    virtual QString ProgressLineSearch(int /*line*/) const { return {}; }
    virtual QStringList FailedLines() const = 0;
    virtual int PrepSeconds() const = 0;
    virtual int SearchSeconds() const = 0;
    virtual int ReportSeconds() const = 0;

    /// The report run's progress: a step of the kind CProgress::ReportStep was done.
    virtual void ReportStepDone(double steps) = 0;
};
