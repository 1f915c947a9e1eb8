#pragma once

#include "reports/RankingReportWriter.h"

/// What got worse since the days before: dropped and lost rankings, and troubled engines.
class CReportsAlertReport : public RankingReportWriter {
public:
    CReportsAlertReport(const ReportMission &mission, const ResultsRun &run);

protected:
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;

private:
    QString ComparisonLacks() const;
    /// How many there are; empty without any.
    QString UncomparedRankings() const;
    bool IsDroppedRanking(const CReportsResult &result) const;
    bool IsLostRanking(const CReportsResult &earlier) const;
    void WriteDroppedRankings(const Node &list);
    void WriteLostRankings(const Node &list);
};
