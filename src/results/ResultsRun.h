#pragma once

#include "results/CReportsKeywordMatches.h"
#include "results/CReportsResults.h"
#include "results/CReportsUrlMatches.h"
#include "results/CReportsVisibilityStatistics.h"
#include "results/ReportMission.h"
#include "results/ReportRunFiles.h"

#include <QSet>

#include <functional>
#include <optional>

class CDataStore;
class PreviousListings;
class ResultExtraction;

/// Turns a finished ranking run into what its reports show. The steps are called in the
/// order in which they stand here; CReports writes the reports between them.
class ResultsRun {
public:
    explicit ResultsRun(ReportMission &mission);

    /// Stops the step that is running, or the next one.
    void Cancel() { m_cancelled = true; }
    bool IsCancelled() const { return m_cancelled; }

    const ReportRunFiles &Files() const { return m_files; }
    bool IsSearchSuccessful(const QString &sIDString) const;

    /// Makes current history files of older ones.
    void UpgradeDataFiles();

    /// Called with an index of PickedEngines when all matches of that engine are there.
    using EngineReady = std::function<void(int engineIndex)>;
    /// Reads the stored result pages, engine by engine. False when cancelled.
    bool ExtractMatches(const EngineReady &engineReady);

    /// Loads the results with which this run is compared.
    void GetPreviousData();
    /// Makes Results and VisibilityStats. False when cancelled.
    bool CreateResults();
    /// Whether Results has those of an earlier run of the day in place of this search, which failed.
    bool KeepsEarlierResult(const EngineClass &search) const
    {
        return m_keptSearches.contains({search.EngineName(), search.Keyword()});
    }
    /// The answer is what went wrong, for the user.
    QStringList SaveHistory();

    CReportsKeywordMatches KeywordMatches;
    CReportsUrlMatches UrlMatches;
    CReportsResults Results;
    CReportsResults PreviousResults;
    CReportsVisibilityStatistics VisibilityStats;

private:
    using Search = std::pair<QString, QString>; ///< engine and keyword

    void ExtractSearch(ResultExtraction &extraction, EngineClass &job,
                       std::optional<CDataStore> &topPositions);
    QList<KeywordMatch> WithEarlierResults(const QList<KeywordMatch> &entries);
    void AddResult(const CReportsKeywordMatch &match, const PreviousListings &previous);

    ReportMission &m_mission;
    ReportRunFiles m_files;
    CReportsResults m_earlierToday;
    QSet<Search> m_keptSearches;
    bool m_cancelled = false;
};
