#include "results/RankingSet.h"

#include "core/EngineDefinition.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;

namespace {
// What a placeholder says of the competitors meanwhile
constexpr int CompetitorListed = -2;
constexpr int CompetitorAdvertised = -4;

KeywordMatch MakePlaceholder(const CReportsKeywordMatch &cause)
{
    const auto match = std::make_shared<CReportsKeywordMatch>();
    match->Engine = cause.Engine;
    match->Keyword = cause.Keyword;
    match->DetailLink = cause.DetailLink;
    match->Url = cause.Url;
    match->StatusCode = u"YES"_s;
    match->IsFromUserDomain = true;
    const EngineDefinition engine(CommonProcs::MakeSafeName(cause.Engine));
    match->Page =
        engine.Has(u"RecordsReturned") ? TextFunctions::LeadingInt(engine.Text(u"RecordsReturned")) : 10;
    return match;
}
} // namespace

void RankingSet::Add(const KeywordMatch &match)
{
    Search &search =
        m_searches[{CommonModule::UpperCaseText(match->Engine), CommonModule::UpperCaseText(match->Keyword)}];
    const bool hasFailed = match->StatusCode == CReportsKeywordMatch::SearchFailed;
    if ((hasFailed || !search.HasOrganicListing) && search.Placeholder < 0) {
        search.Placeholder = m_entries.size();
        m_entries.append(MakePlaceholder(*match));
    }
    // A list that broke off can hold the page behind the break.
    if (hasFailed) {
        m_entries.at(search.Placeholder)->StatusCode = match->StatusCode;
        m_entries.at(search.Placeholder)->Position = 0;
    }
    if (!match->IsFromUserDomain && !match->IsFromCompetitorDomain)
        return;
    if (search.Placeholder >= 0) {
        int &position = m_entries.at(search.Placeholder)->Position;
        if (match->IsFromUserDomain) {
            m_entries[search.Placeholder].reset();
            search.Placeholder = -1;
        } else if (match->IsSponsoredListing) {
            position = CompetitorAdvertised;
        } else if (position == 0) {
            position = CompetitorListed;
        }
    }
    search.HasOrganicListing =
        search.HasOrganicListing || (match->IsFromUserDomain && !match->IsSponsoredListing);
    m_entries.append(match);
}

QList<KeywordMatch> RankingSet::Entries() const
{
    QList<KeywordMatch> entries = m_entries;
    entries.removeAll(nullptr);
    return entries;
}
