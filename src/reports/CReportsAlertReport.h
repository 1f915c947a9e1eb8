#pragma once

#include "reports/RankingReportWriter.h"

#include <QSet>

/// What got worse since the run before: dropped and lost rankings, and troubled engines.
class CReportsAlertReport : public RankingReportWriter {
public:
    CReportsAlertReport(const ReportMission &mission, const ResultsRun &run);

protected:
    void Prepare() override;
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;

private:
    bool IsOwnRanking(const CReportsResult &result) const;
    bool IsDroppedRanking(const CReportsResult &result) const;
    bool IsLostRanking(const CReportsResult &previous) const;
    void WriteDroppedRankings(const Node &list);
    void WriteLostRankings(const Node &list);

    QSet<std::pair<QString, QString>> m_searches; ///< engine and keyword
};
