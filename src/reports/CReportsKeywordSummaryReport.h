#pragma once

#include "reports/RankingReportWriter.h"

#include <array>

/// A table of the user's best positions: a row for each keyword, a column for each engine.
class CReportsKeywordSummaryReport : public RankingReportWriter {
public:
    CReportsKeywordSummaryReport(const ReportMission &mission, const ResultsRun &run);

protected:
    void Prepare() override { PrepareRankings(); }
    std::optional<QString> ReplaceValue(const Node &node) override;
    bool WriteList(const Node &list) override;

private:
    /// 0 when there is no rank.
    struct Ranking {
        int Current = 0;
        int Previous = 0;
    };
    struct Texts {
        QString Current;
        QString Previous;
        QString Change; ///< HTML
    };
    struct Rankings {
        /// The first counts as the mission wants sponsored listings counted, the second
        /// leaves them out.
        std::array<Ranking, 2> Figures;
        bool WasSearched = false; ///< not so in a disabled engine
        bool SearchedBefore = false;
        // Where a search failed, a rank of 0 is an unknown one.
        bool HasFailed = false;
        bool FailedBefore = false;

        Texts TextsOf(int figure) const;
    };

    void PrepareRankings();
    Rankings PreviousRankings(const QList<RankingResult> &listings) const;
    void WriteKeywords(const Node &list);
    void WriteEngineResults(const Node &list);
    void WriteTroubledEngines(const Node &list);
    static QString ErrorMessage(const QString &detailLink);

    CCollectionEx<QString> m_keywords;
    /// By pack name, then keyword
    QHash<QString, CCollectionEx<Rankings>> m_rankings;
};
