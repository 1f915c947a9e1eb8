#pragma once

#include "reports/CReportsCommonInfo.h"
#include "results/ResultsRun.h"

class ReportWriter;

/// Turns one finished ranking run into its reports. The steps are called in the order in
/// which they stand here. One that answers False ends the run; a report that cannot be
/// written does not: it is named in Problems, and the old one stays.
class CReports {
public:
    explicit CReports(ReportMission &mission);

    const ReportRunFiles &Files() const { return m_run.Files(); }
    bool IsSearchSuccessful(const QString &sIDString) const { return m_run.IsSearchSuccessful(sIDString); }
    /// Stops the step that is running; it answers False then, and so do the later ones.
    void Cancel();
    /// What went wrong so far, for the user.
    const QStringList &Problems() const { return m_problems; }
    /// Whether an earlier run's report may stand among the new ones.
    bool HasUnwrittenReports() const { return m_hasUnwritten; }

    bool Init();
    bool GetPreviousData();
    bool CreateSummaryDetailReports();
    bool CreateEngineSummaryReport();
    bool CreateCompetitiveAnalysisReport();
    bool CreatePageAndKeywordReport();
    bool CreateKeywordSummaryReport();
    bool CreateAlertReport();
    bool SaveHistory();
    bool CreateTrendReport();
    bool CreateURLVerificationReport();
    bool CreateMenuFile();

private:
    template <class Work> bool Step(const QString &name, Work work);
    void PruneEngines();
    void RemoveStaleDetailReports() const;
    void WriteReport(ReportWriter &writer, const QString &fileName);
    /// Writes a report under its kind's name and counts it as a step of the run.
    template <class Report> bool WriteRunReport(const QString &kind);

    ReportMission &m_mission;
    ResultsRun m_run;
    std::shared_ptr<CReportsCommonInfo> m_commonInfo;
    QStringList m_problems;
    bool m_hasUnwritten = false;
    ReportWriter *m_writer = nullptr; ///< while it writes
};
