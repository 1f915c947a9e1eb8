#include "results/CReportsVisibilityStatistics.h"

#include "engines/EngineNotices.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "results/ReportMission.h"

#include <QHash>
#include <QSet>

#include <algorithm>
#include <numeric>

namespace {
constexpr int MostPoints = 30; ///< of a first place; a 30th has one

/// The keyword searches of the last engine that has any. The engines' searches take turns.
int CountKeywords(const SearchJobs &jobs)
{
    QHash<QString, int> counts;
    int last = 0;
    for (const SearchJob &job : jobs) {
        if (!job->Keyword().isEmpty())
            last = ++counts[job->EngineName()];
    }
    return last;
}

int CountEnabledEngines(const QStringList &engines)
{
    return int(std::count_if(engines.cbegin(), engines.cend(), [](const QString &engine) {
        return !modRankora::IsEngineDisabled(CommonProcs::MakeSafeName(engine));
    }));
}
} // namespace

int CReportsVisibilityStatistics::RankingsTotal(int index) const
{
    return RankingsMovedUp(index) + RankingsMovedDown(index) + RankingsSame(index);
}

int CReportsVisibilityStatistics::RankingsGain(int index) const
{
    return RankingsMovedUp(index) - RankingsMovedDown(index);
}

int CReportsVisibilityStatistics::RankedOnlyTotal(int index) const
{
    return RankedOnlyMovedUp(index) + RankedOnlyMovedDown(index) + RankedOnlySame(index);
}

void CReportsVisibilityStatistics::Calculate(const ReportMission &mission,
                                             const CReportsResults &reportResults)
{
    m_keywordCount = CountKeywords(mission.MasterSearchList());
    m_engineCount = CountEnabledEngines(mission.Record().PickedEngines);
    for (const int index : {0, 1})
        m_figures(index) = CalculateFigures(index, mission.Record(), reportResults);
}

CReportsVisibilityStatistics::Figures
CReportsVisibilityStatistics::CalculateFigures(int index, const MissionDataType &mission,
                                               const CReportsResults &reportResults)
{
    constexpr int SponsoredLeftOut = 2;
    Figures figures;
    QSet<QString> rankedKeywords;
    QSet<QString> rankedPairs;
    QList<int> points; // of each pair's best position
    bool pairIsRanked = false;
    QString lastKeyword;
    QString lastEngine;
    for (const RankingResult &result : reportResults) {
        const bool samePair =
            !points.isEmpty() && result->Keyword == lastKeyword && result->Engine == lastEngine;
        if ((samePair && pairIsRanked && mission.ConciseTopPageOnly == 1) || !result->IsFromUserDomain
            || (result->IsSponsoredListing && mission.IncludeSponsoredOption == SponsoredLeftOut))
            continue;
        if (!samePair) {
            points.append(0);
            pairIsRanked = false;
            lastKeyword = result->Keyword;
            lastEngine = result->Engine;
        }
        if ((result->HasFailed() || result->IsPerhapsHidden()) && !pairIsRanked) { // the last of its pair
            points.removeLast();
            ++figures.Lacking;
        }
        const int position = result->Position(index);
        if (position < 1)
            continue;
        pairIsRanked = true;
        figures.Topmark += position == 1;
        figures.Top5 += position <= 5;
        figures.Top10 += position <= 10;
        figures.Top20 += position <= 20;
        figures.Top30 += position <= 30;
        points.last() = qMax(points.last(), MostPoints + 1 - position);

        const std::optional<int> gain = result->Gain(index);
        figures.MovedUp += gain.value_or(0) > 0;
        figures.MovedDown += gain.value_or(0) < 0;
        figures.Same += gain.value_or(0) == 0;
        figures.RankedOnlySame += gain == 0;

        const QString keyword = CommonModule::UpperCaseText(TextFunctions::Trim(result->Keyword));
        rankedKeywords.insert(keyword);
        rankedPairs.insert(keyword + QChar(0) + CommonModule::UpperCaseText(result->Engine));
    }
    figures.Measured = int(points.size());
    figures.RankedKeywords = int(rankedKeywords.size());
    figures.Score = std::accumulate(points.cbegin(), points.cend(), 0);
    if (figures.Score > 0) {
        figures.Percent = float(figures.Score / (double(points.size()) * MostPoints) * 100);
        figures.RankedOnlyPercent = float(figures.Score / (double(rankedPairs.size()) * MostPoints) * 100);
    }
    return figures;
}
