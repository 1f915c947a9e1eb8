#include "reports/VisibilityKeywords.h"

#include "reports/ReportTexts.h"
#include "results/CReportsVisibilityStatistics.h"
#include "results/ChangeText.h"

#include <QHash>

using namespace Qt::StringLiterals;

namespace {
using Figures = CReportsVisibilityStatistics;

/// Two figures of which one shows. The upload of a report without its unranked keywords
/// brings the other one out, by these comments.
QString Pair(const QString &rankedOnly, const QString &all)
{
    return u"<!--BeginVisibilityRank--><!--"_s + rankedOnly
        + u"--><!--EndVisibilityRank--><!--BeginVisibilityAll-->"_s + all + u"<!--EndVisibilityAll-->"_s;
}

QString Pair(int rankedOnly, int all)
{
    return Pair(QString::number(rankedOnly), QString::number(all));
}

QString Gain(int gain)
{
    const QString colour = gain > 0 ? u"BlueText"_s : gain < 0 ? u"RedText"_s : u"BlackText"_s;
    return u"<SPAN CLASS=\"%1\"> %2</SPAN>"_s.arg(colour).arg(gain);
}

QString Count(int count)
{
    return count == 0 ? QString() : QString::number(count);
}

QString Percent(float percent)
{
    return percent == 0 ? u"0.00"_s : ReportTexts::FormatDecimals(double(percent));
}
} // namespace

std::optional<QString> VisibilityKeywords::Value(const Figures &figures, const QString &name,
                                                 bool excludeSponsored)
{
    using Answer = QString (*)(const Figures &, int);
    static const QHash<QString, Answer> answers = {
        {u"1STPLACERANKINGS"_s,
         [](const Figures &f, int i) { return QString::number(f.TopmarkRankings(i)); }},
        {u"TOP5RANKINGS"_s, [](const Figures &f, int i) { return QString::number(f.Top5Rankings(i)); }},
        {u"TOP10RANKINGS"_s, [](const Figures &f, int i) { return QString::number(f.Top10Rankings(i)); }},
        {u"TOP20RANKINGS"_s, [](const Figures &f, int i) { return QString::number(f.Top20Rankings(i)); }},
        {u"TOP30RANKINGS"_s, [](const Figures &f, int i) { return QString::number(f.Top30Rankings(i)); }},
        {u"RANKINGSMOVEDUP"_s,
         [](const Figures &f, int i) { return Pair(f.RankedOnlyMovedUp(i), f.RankingsMovedUp(i)); }},
        {u"RANKINGSMOVEDDOWN"_s,
         [](const Figures &f, int i) { return Pair(f.RankedOnlyMovedDown(i), f.RankingsMovedDown(i)); }},
        {u"RANKINGSSAME"_s,
         [](const Figures &f, int i) { return Pair(f.RankedOnlySame(i), f.RankingsSame(i)); }},
        {u"RANKINGSTOTAL"_s,
         [](const Figures &f, int i) { return Pair(f.RankedOnlyTotal(i), f.RankingsTotal(i)); }},
        {u"RANKINGSGAIN"_s,
         [](const Figures &f, int i) { return Pair(Gain(f.RankedOnlyGain(i)), Gain(f.RankingsGain(i))); }},
        {u"VISIBILITYKEYWORDS"_s,
         [](const Figures &f, int i) {
             return Pair(Count(f.RankedOnlyKeywordCount(i)), Count(f.KeywordCount()));
         }},
        {u"VISIBILITYENGINES"_s, [](const Figures &f, int) { return QString::number(f.EngineCount()); }},
        {u"VISIBILITYSCORE"_s, [](const Figures &f, int i) { return QString::number(f.VisibilityScore(i)); }},
        {u"VISIBILITYPERCENTAGE"_s,
         [](const Figures &f, int i) {
             return Pair(Percent(f.RankedOnlyVisPercent(i)), Percent(f.VisibilityPercent(i)));
         }},
    };
    const int main = excludeSponsored ? 1 : 0;
    const int lacking = figures.LackingSearches(main);
    const bool isMeasured = lacking == 0 || figures.MeasuredSearches(main) > 0;
    if (name == "VISIBILITYLACKS"_L1)
        return lacking == 0 ? QString()
                            : u"%1 of %2"_s.arg(lacking).arg(lacking + figures.MeasuredSearches(main));
    if (name == "VISIBILITYMEASURED"_L1)
        return isMeasured ? u"True"_s : QString();

    const auto twin = "_EXCLUDINGSPONSORED"_L1;
    const bool isTwin = name.endsWith(twin);
    const auto answer = answers.constFind(isTwin ? name.chopped(twin.size()) : name);
    if (answer == answers.cend())
        return {};
    return isMeasured ? (*answer)(figures, isTwin ? 1 : main) : NotAvailableText();
}
