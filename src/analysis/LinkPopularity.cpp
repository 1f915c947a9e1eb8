#include "analysis/LinkPopularity.h"

#include "analysis/CAnalyzerInfo.h"
#include "analysis/CriticDownload.h"
#include "analysis/ModAnalyzer.h"
#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "core/MissionTexts.h"
#include "engines/RuleLines.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <QRegularExpression>
#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {
/// A rating service, not an engine: it has no averages, and its number lies deeper in the page.
constexpr QStringView RatingService = u"Alexa";

EngineDefinition DefinitionOf(const QString &engine)
{
    return EngineDefinition(CommonProcs::MakeSafeName(engine));
}

bool HasRecord(CDataStore &store, const QString &name)
{
    const QString current = store.BadRecord() ? QString() : store.RecordName();
    store.FindRecord(name);
    const bool found = !store.BadRecord();
    store.FindRecord(current);
    return found;
}

/// Start and end of the first of the markers, one a line, that occurs.
std::optional<std::pair<qsizetype, qsizetype>> FindMarker(QStringView text, const QString &markers)
{
    for (const QString &line : RuleLines::UpToEmpty(markers)) {
        const QString marker = MissionModule::ExpandCharCodes(line);
        if (const qsizetype at = text.indexOf(marker, 0, Qt::CaseInsensitive); at >= 0)
            return std::pair(at, at + marker.size());
    }
    return {};
}

QString CountText(QStringView answer, const QString &engine)
{
    const EngineDefinition definition = DefinitionOf(engine);
    const int occurrence = qMax(1, TextFunctions::LeadingInt(definition.Text(u"PopularityCountOccurance")));
    int found = 0;
    for (; found < occurrence; ++found) {
        const auto start = FindMarker(answer, definition.Text(u"PopularityCountStart"));
        if (!start)
            break;
        answer = answer.sliced(start->second);
    }
    const auto end = FindMarker(answer, definition.Text(u"PopularityCountEnd"));
    return found == 0 ? QString() : answer.first(end ? end->first : answer.size()).toString();
}

/// Engines group the digits in the way of their own country.
std::optional<int> Number(const QString &text)
{
    static const QRegularExpression number(uR"(^(\d+|\d{1,3}([,.' ]\d{3})+)$)"_s);
    static const QRegularExpression separator(uR"(\D)"_s);
    QString digits = text.simplified();
    bool valid = digits.contains(number);
    const int value = valid ? digits.remove(separator).toInt(&valid) : 0;
    return valid ? std::optional(value) : std::nullopt;
}

std::optional<int> ParseAlexaLinkCount(const QString &text)
{
    static const QRegularExpression tag(u"<[^>]*>"_s);
    const auto start =
        FindMarker(text, DefinitionOf(RatingService.toString()).Text(u"PopularityCountStart2"));
    return Number(text.sliced(start ? start->second : 0).remove(tag));
}
} // namespace

ModAnalyzer::LinkQuery ModAnalyzer::FindLinkQuery(const CAnalyzerInfo &info)
{
    for (const QString &engine : {info.Page_SearchEngine, info.LinkPopEngine}) {
        if (const QString pattern = DefinitionOf(engine).Text(u"PopularityLink"); !pattern.isEmpty())
            return {engine, pattern};
    }
    return {};
}

std::optional<int> ModAnalyzer::CountLinks(AnalysisRun &run, const LinkQuery &query, const QString &domain,
                                           CDataStore &statistics)
{
    const qsizetype start = query.Pattern.indexOf(u"{DOMAINNAME");
    const qsizetype end = start < 0 ? -1 : query.Pattern.indexOf(u'}', start);
    const bool isRating = query.Engine == RatingService;
    if (end < 0 || domain.isEmpty() || !(isRating || HasRecord(statistics, query.Engine.trimmed())))
        return {};

    GlobalModule::SetStatus(
        CommonModule::GetLocalizedText(12526, u"Computing Link popularity score."_s) + u"..."_s, 0, 0, true);
    const auto clearStatus = qScopeGuard(GlobalModule::CLEARSTATUS);
    const QString site = QString(domain).replace(u'&', u"%26"_s).replace(u'#', u"%23"_s);
    const DownloadedPage answer =
        GetDownloadedFile(run,
                          {.UrlToDownload = QString(query.Pattern).replace(start, end + 1 - start, site),
                           .MainPageDomain = HostOf(domain),
                           .RetryDownload = true,
                           .ReuseTodaysDownload = true,
                           .SkipSizeWarnings = true,
                           .AnyContent = true});
    if (answer.FileName.isEmpty())
        return {};
    const QString text = CountText(GlobalModule::ReadFileInDeclaredCharset(answer.FileName), query.Engine);
    const std::optional<int> count = Number(text);
    return !count && isRating ? ParseAlexaLinkCount(text) : count;
}

std::optional<ModAnalyzer::LinkCounts> ModAnalyzer::GETPOPULARITYCOUNT(AnalysisRun &run,
                                                                       const CAnalyzerInfo &info,
                                                                       const LinkQuery &query,
                                                                       CDataStore &statistics)
{
    const std::optional<int> links = CountLinks(run, query, info.Page_DomainName, statistics);
    if (!links)
        return {};
    const QString average = statistics.GetValue(query.Engine.trimmed(), u"PopularityLinksFound"_s);
    LinkCounts counts{info.Page_DomainName, *links, TextFunctions::LeadingInt(average)};
    if (info.ComparisonPages.Count() > 0) {
        const QString domain = HostOf(info.ComparisonPages.Item(0).Url);
        if (const std::optional<int> compareLinks = CountLinks(run, query, domain, statistics)) {
            counts.CompareDomainUsed = domain;
            counts.CompareNumLinks = *compareLinks;
        }
    }
    return counts;
}
