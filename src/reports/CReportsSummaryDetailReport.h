#pragma once

#include "reports/RankingReportWriter.h"

/// What the engines list, engine by engine: the user's own pages in the summary report, all
/// listings in an engine's detail report.
class CReportsSummaryDetailReport : public RankingReportWriter {
protected:
    /// With an index of PickedEngines it is that engine's detail report.
    CReportsSummaryDetailReport(const ReportMission &mission, const ResultsRun &run,
                                const QString &reportName, int engineIndex);

    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;
    bool Covers(const EngineClass &search) const override
    {
        return IsSummary() || search.EngineName() == Record().PickedEngines.at(m_engineIndex);
    }
    QString AlternateValue(const Node &node) override { return node.Text(); }

private:
    bool IsSummary() const { return m_engineIndex < 0; }
    QString DetailPage(const QString &engine) const;
    /// The search's result page beside the report; empty when there is none, or none after
    /// the run has cleaned up.
    QString StoredPage(const EngineClass &job) const;
    /// The jobs of the engine that look for addresses, or for keywords.
    QList<SearchJob> AddressJobs(const QString &engine) const { return JobsWith(&EngineClass::Url, engine); }
    QList<SearchJob> KeywordJobs(const QString &engine) const
    {
        return JobsWith(&EngineClass::Keyword, engine);
    }
    QList<SearchJob> JobsWith(QString (EngineClass::*text)() const, const QString &engine) const;
    bool IsSuccessful(const SearchJob &job) const { return Run().IsSearchSuccessful(job->IDString()); }

    bool AllUrlsFound(const QString &engine) const;
    bool UrlSearchFailed(const QString &engine) const;
    bool UrlsNeedSubmitting(const QString &engine) const;
    /// Tests whether the engine takes such searches; why not becomes a value of the row.
    bool IsSupported(const Node &node, EngineDefinition::Name item, QLatin1StringView messageName);

    void WriteEngineLinks(const Node &list);
    void WriteEngines(const Node &list);
    void WriteKeywordLinks(const Node &list);
    void WriteUrlSearches(const Node &list);
    void WriteKeywordSearches(const Node &list);
    void WriteKeywordMatches(const Node &list);
    void WriteKeywordCounts(const Node &list);

    QString UrlSearchHeader() const;
    QString DomainSearchHeader() const;
    QString UrlNotFound(const QString &url) const;

    int m_engineIndex;
};

class CReportsSummaryReport : public CReportsSummaryDetailReport {
public:
    CReportsSummaryReport(const ReportMission &mission, const ResultsRun &run)
        : CReportsSummaryDetailReport(mission, run, QStringLiteral("Summary Description Report"), -1)
    {
    }
};

class CReportsDetailReport : public CReportsSummaryDetailReport {
public:
    CReportsDetailReport(const ReportMission &mission, const ResultsRun &run, int engineIndex)
        : CReportsSummaryDetailReport(mission, run, QStringLiteral("Detail Report"), engineIndex)
    {
    }
};
