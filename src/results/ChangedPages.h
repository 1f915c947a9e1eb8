#pragma once

#include "results/CReportsKeywordMatches.h"
#include "results/CReportsResults.h"

#include <QSet>

class MissionDomains;
struct MissionDataType;

/// Notices that an engine writes its pages otherwise than its definition says, so that what is missing there
/// is no loss.
class ChangedPages {
public:
    ChangedPages(const MissionDataType &mission, const MissionDomains &domains, const QString &packName);

    /// Takes one of the engine's searches for keywords, whose pages all came. `earlier`: its last measurement
    /// before this day; `lastRun`: what the run before this one told of it.
    void Add(const QList<KeywordMatch> &listings, const QList<RankingResult> &earlier,
             const QList<RankingResult> &lastRun);
    /// A search for pages has found one.
    void AddSite() { m_hasSites = true; }

    /// Why the engine's searches have failed; empty when they have not. `areHidden`: most of its listings
    /// don't tell whose they are.
    QString FailureReason(bool areHidden) const;

private:
    /// The mission's sites among the listings that this run has looked through, too.
    QSet<qsizetype> Sites(const QList<RankingResult> &results) const;

    const MissionDataType &m_mission;
    const MissionDomains &m_domains;
    const int m_pageSize; ///< listings; 0 when nobody knows
    int m_pages = 0; ///< of the longest search
    bool m_isCut = false; ///< a search ends with a full page, and had more before
    bool m_hasSites = false; ///< of the mission
    bool m_lacksSites = false; ///< that were listed before
    int m_formerSearches = 0; ///< in which the last run found a site
};
