#pragma once

#include "reports/RankingReportWriter.h"

/// Where the user's pages rank, engine by engine.
class CReportsEngineSummaryReport : public RankingReportWriter {
public:
    CReportsEngineSummaryReport(const ReportMission &mission, const ResultsRun &run);

protected:
    void WriteEnd(const QString &templateChoice) override;
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;

private:
    void WriteEngines(const Node &list, const QString &bookmarkPrefix);
    void WriteResults(const Node &list);
    ReportContext ResultRow(const CReportsResult &result, const CReportsResult *nonSponsored) const;

    QString PositionText(int position) const;
    QString PageText(int position, int page) const;
    QString UrlText() const;
};
