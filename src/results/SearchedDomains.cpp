#include "results/SearchedDomains.h"

#include "missions/MissionDataType.h"
#include "platform/CommonProcs.h"

#include <algorithm>

using namespace Qt::StringLiterals;

SearchedDomains::SearchedDomains(const MissionDataType &mission)
{
    for (const QString &line : mission.SearchedDomains.split(u"\r\n"_s, Qt::SkipEmptyParts)) {
        const QStringList fields = line.split(u'\t');
        m_entries.push_back(
            {CommonProcs::TextToDate(fields.first()), MissionDomains(fields.value(1), fields.value(2))});
    }
    if (m_entries.empty())
        m_entries.push_back({0, MissionDomains(mission)});
    std::ranges::stable_sort(m_entries, {}, &Entry::Since); // clocks are put back
}

const MissionDomains &SearchedDomains::Of(double runDate) const
{
    const auto later = std::ranges::upper_bound(m_entries, runDate, {}, &Entry::Since);
    // Runs before the first entry have left no note; the domains were hardly others.
    return later == m_entries.begin() ? later->Domains : std::prev(later)->Domains;
}

void SearchedDomains::Note(MissionDataType &mission)
{
    const QString domains = u'\t' + mission.DomainName + u'\t' + mission.CompetitorDomains;
    if (mission.SearchedDomains.endsWith(domains + u"\r\n"_s))
        return;
    mission.SearchedDomains += CommonProcs::DateToText(mission.LastRunDate, true) + domains + u"\r\n"_s;
}
