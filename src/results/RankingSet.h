#pragma once

#include "results/CReportsKeywordMatches.h"

/// The matches that become ranking results: every listing of the user's and the
/// competitors' domains, and a placeholder for each search that failed or in which the user has
/// no organic listing.
class RankingSet {
public:
    void Add(const KeywordMatch &match);
    QList<KeywordMatch> Entries() const;

private:
    struct Search {
        bool HasOrganicListing = false; ///< of the user's domain
        qsizetype Placeholder = -1; ///< its place among the entries
    };
    QHash<std::pair<QString, QString>, Search> m_searches;
    QList<KeywordMatch> m_entries; ///< null where a placeholder was taken away
};
