#pragma once

#include "results/MeasuredSearch.h"
#include "results/SearchedDomains.h"

/// A run beside what its searches told on the days before. Whoever shows a change, a loss or an
/// earlier place asks here: two figures are compared only where both were measured, for the same thing.
class DayComparison {
public:
    /// `earlier`: each search's last measurements before this day.
    DayComparison(const MissionDataType &mission, const CReportsResults &earlier);

    /// The days on which these searches were measured last, the newest first.
    QList<double> Days(const QList<SearchKey> &searches) const;

    /// Takes this run's results, and tells each of them how it compares.
    void Compare(const CReportsResults &results);
    /// The user's earlier rankings that are gone.
    const QList<RankingResult> &Lost() const { return m_lost; }
    /// How many earlier rankings the user had, and of how many nobody has measured now what became of them.
    int EarlierCount() const;
    int UncomparedCount() const { return m_uncompared; }

    /// The best place that pages had in one search; 0 when none was listed, empty when nobody knows.
    struct BestPlaces {
        std::optional<int> Current;
        std::optional<int> Previous;
        bool AreComparable = false;
    };
    BestPlaces OfUser(const SearchKey &search, int figure) const;
    /// A domain's earlier listings in one search, the user's or a competitor's.
    const MeasuredSearch &Earlier(const SearchKey &search) const { return At(m_earlier, search); }
    /// Whether this run may have listed the address without telling whose it is.
    bool IsPerhapsHidden(const SearchKey &search, const QString &address) const
    {
        return IsPerhapsHidden(At(m_present, search), address);
    }
    /// How many listings were looked through for the address on the earlier day; 0 when none was.
    int EarlierDepth(const SearchKey &search, const QString &address) const;

private:
    using Searches = QHash<SearchKey, MeasuredSearch>;
    static const MeasuredSearch &At(const Searches &searches, const SearchKey &search);
    static Searches Measured(const CReportsResults &results);

    bool IsPerhapsHidden(const MeasuredSearch &search, const QString &address) const;
    /// Its best place; 0 when it has none, empty when nobody knows.
    std::optional<int> BestPlace(const MeasuredSearch &search, int figure) const;
    void CompareSearch(const QList<RankingResult> &results);
    static void CompareMeasured(CReportsResult &page, const CReportsResult &previous);
    void CompareNewcomer(CReportsResult &page) const;
    void FindLost(const MeasuredSearch &earlier, const MeasuredSearch &present);

    MissionDomains m_domains;
    SearchedDomains m_searchedDomains;
    CReportsResults m_earlierResults;
    Searches m_earlier;
    Searches m_present;
    QList<RankingResult> m_lost;
    int m_uncompared = 0;
};
