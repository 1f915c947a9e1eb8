#include "results/CReportsUrlMatches.h"

#include "platform/TextFunctions.h"

UrlMatch CReportsUrlMatches::Add()
{
    auto match = std::make_shared<CReportsUrlMatch>();
    match->m_text.UseFile(m_cacheFile);
    m_items.append(match);
    return match;
}

UrlMatch CReportsUrlMatches::LookupMatch(const QString &engine, const QString &url) const
{
    for (const UrlMatch &match : m_items) {
        if (TextFunctions::SameText(match->SpecifiedUrl, url)
            && TextFunctions::SameText(match->Engine, engine))
            return match;
    }
    return nullptr;
}
