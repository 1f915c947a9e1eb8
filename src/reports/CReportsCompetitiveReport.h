#pragma once

#include "reports/RankingReportWriter.h"
#include "results/MissionDomains.h"

#include <array>

/// The user's best positions beside those of the competitors' domains, in this run and the
/// one before.
class CReportsCompetitiveReport : public RankingReportWriter {
public:
    CReportsCompetitiveReport(const ReportMission &mission, const ResultsRun &run);

protected:
    void Prepare() override { CollectCompetitorPositions(); }
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;

private:
    struct Figure {
        int Position = 0; ///< 0 when Html is no number
        QString Html;

        /// A better rank replaces what is there; so does a notice, but not a rank.
        void Take(int position, const QString &notFound);
    };
    enum FigureIndex { Current, Previous, CurrentExcludingSponsored, PreviousExcludingSponsored };
    using Cell = std::array<Figure, 4>;
    struct Entry {
        QString Html; ///< the keyword, with its link
        QList<Cell> Cells; ///< one a domain
    };
    using KeywordTable = CCollectionEx<Entry>;

    void CollectCompetitorPositions();
    void CollectSearches();
    void CollectResults();
    void CollectPreviousResults();
    void CollectPrevious(const SearchKey &search);
    void CollectFailedSearches();
    /// Where the result belongs; null when it belongs nowhere.
    Cell *CellOf(const CReportsResult &result);
    int ListingPosition(const CReportsResult &result) const;
    Entry RowEntry() const;

    void WriteDomains(const Node &list);
    void WriteKeywords(const Node &list);
    void WritePositions(const Node &list);

    const MissionDomains m_domains;
    CCollectionEx<QString> m_keywords;
    QHash<QString, KeywordTable> m_engines; ///< by pack name
};
