#include "ranking/SearchPlan.h"

#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "engines/EngineNotices.h"
#include "engines/URLModule.h"
#include "missions/MissionDataType.h"
#include "missions/VerifiedUrls.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;

namespace {

const QString LineEnd = u"\r\n"_s;

QStringList TrimmedParts(const QString &text, const QString &delimiter)
{
    QStringList parts;
    for (const QString &part : text.split(delimiter)) {
        if (const QString trimmed = part.trimmed(); !trimmed.isEmpty())
            parts.append(trimmed);
    }
    return parts;
}

/// Engines that would take the word for an address.
bool LooksLikeDomain(const QString &keyword, const QStringList &domains)
{
    if (keyword.startsWith(u"www."_s, Qt::CaseInsensitive))
        return true;
    for (const QString &ending : {u".com"_s, u".net"_s, u".org"_s, u".biz"_s}) {
        if (keyword.endsWith(ending, Qt::CaseInsensitive))
            return true;
    }
    return domains.contains(keyword, Qt::CaseInsensitive)
        || domains.contains(u"www."_s + keyword, Qt::CaseInsensitive);
}

void AddDomainSearches(EnginePlan &plan, const MissionDataType &mission, const EngineDefinition &engine)
{
    if (mission.SearchURLsCheck2 != 1 || !engine.Text(u"URLAnyPageSearchNotSupported20").isEmpty())
        return;
    const bool stripWww = engine.Number(u"StripWWWFromDomain") > 0;
    for (const QString &domain : TrimmedParts(mission.DomainName, u","_s)) {
        const QString searched = stripWww ? URLModule::StripWwwPrefix(domain) : domain;
        if (!searched.isEmpty())
            plan.Searches.append({{}, u'"' + searched + u'"', {}, true});
    }
}

void AddKeywordSearches(EnginePlan &plan, const MissionDataType &mission, const EngineDefinition &engine)
{
    if (mission.SearchKeywordsCheck == 0)
        return;
    const bool filter = engine.Boolean(u"FilterDomainKeywords");
    const QStringList domains = TrimmedParts(mission.DomainName, u","_s);
    for (const QString &keyword : TrimmedParts(mission.SearchKeywords, LineEnd)) {
        if (filter && LooksLikeDomain(keyword, domains))
            continue;
        plan.Searches.append({keyword, {}, {}, false});
        ++plan.KeywordCount;
    }
}

QString Quoted(QString text)
{
    if (!text.startsWith(u'"'))
        text.prepend(u'"');
    if (!text.endsWith(u'"') || text.size() == 1)
        text.append(u'"');
    return text;
}

void AddUrlSearches(EnginePlan &plan, const MissionDataType &mission, const EngineDefinition &engine)
{
    if (mission.SearchURLsCheck != 1 || !engine.Text(u"URLSearchNotSupported20").isEmpty())
        return;
    const bool useUniqueText = engine.Number(u"UseURLUniqueText") != 0;
    const bool quote = engine.Number(u"UseURLUniqueTextQuotes") != 0;
    for (const auto &[url, text] : MissionModule::VerifiedUrls(mission)) {
        QString unique;
        if (useUniqueText && !text.isEmpty())
            unique = quote ? Quoted(text) : text;
        plan.Searches.append({{}, url, unique, false});
    }
}
} // namespace

QList<EnginePlan> PlanSearches(const MissionDataType &mission)
{
    QList<EnginePlan> plans;
    for (const QString &picked : mission.PickedEngines) {
        if (picked.isEmpty())
            continue;
        EnginePlan plan;
        plan.EngineName = GlobalModule::GetSelectedAlternateEngine(picked);
        plan.PackName = CommonProcs::MakeSafeName(plan.EngineName);
        if (!modRankora::IsEngineDisabled(plan.PackName)) {
            const EngineDefinition engine(plan.PackName);
            AddDomainSearches(plan, mission, engine);
            AddKeywordSearches(plan, mission, engine);
            AddUrlSearches(plan, mission, engine);
        }
        plans.append(plan);
    }
    return plans;
}
