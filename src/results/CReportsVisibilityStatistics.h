#pragma once

#include "results/CReportsResults.h"

class ReportMission;
struct MissionDataType;

/// How visible the user's domain is in one run. Index 0 counts all listings, 1 leaves
/// sponsored ones out.
class CReportsVisibilityStatistics {
public:
    void Calculate(const ReportMission &mission, const CReportsResults &reportResults);

    int TopmarkRankings(int index) const { return m_figures(index).Topmark; }
    int Top5Rankings(int index) const { return m_figures(index).Top5; }
    int Top10Rankings(int index) const { return m_figures(index).Top10; }
    int Top20Rankings(int index) const { return m_figures(index).Top20; }
    int Top30Rankings(int index) const { return m_figures(index).Top30; }

    int RankingsMovedUp(int index) const { return m_figures(index).MovedUp; }
    int RankingsMovedDown(int index) const { return m_figures(index).MovedDown; }
    int RankingsSame(int index) const { return m_figures(index).Same; }
    int RankingsTotal(int index) const;
    int RankingsGain(int index) const;
    int RankedOnlyMovedUp(int index) const { return RankingsMovedUp(index); }
    int RankedOnlyMovedDown(int index) const { return RankingsMovedDown(index); }
    /// Without the rankings that had nothing to be compared with.
    int RankedOnlySame(int index) const { return m_figures(index).RankedOnlySame; }
    int RankedOnlyTotal(int index) const;
    int RankedOnlyGain(int index) const { return RankingsGain(index); }

    int RankedOnlyKeywordCount(int index) const { return m_figures(index).RankedKeywords; }
    int KeywordCount() const { return m_keywordCount; }
    int EngineCount() const { return m_engineCount; }
    int VisibilityScore(int index) const { return m_figures(index).Score; }
    float VisibilityPercent(int index) const { return m_figures(index).Percent; }
    float RankedOnlyVisPercent(int index) const { return m_figures(index).RankedOnlyPercent; }

    /// The searches behind the figures, and those left out since they failed before a ranking was seen.
    int MeasuredSearches(int index) const { return m_figures(index).Measured; }
    int LackingSearches(int index) const { return m_figures(index).Lacking; }

private:
    struct Figures {
        int Topmark = 0;
        int Top5 = 0;
        int Top10 = 0;
        int Top20 = 0;
        int Top30 = 0;
        int MovedUp = 0;
        int MovedDown = 0;
        int Same = 0;
        int RankedOnlySame = 0;
        int RankedKeywords = 0;
        int Measured = 0;
        int Lacking = 0;
        int Score = 0;
        float Percent = 0;
        float RankedOnlyPercent = 0;
    };
    static Figures CalculateFigures(int index, const MissionDataType &mission,
                                    const CReportsResults &reportResults);

    PairedFigure<Figures> m_figures;
    int m_keywordCount = 0;
    int m_engineCount = 0;
};
