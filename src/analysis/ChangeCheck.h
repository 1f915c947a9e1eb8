#pragma once

#include "analysis/CAnalyzerInfo.h"

struct AnalysisRun;
struct CriticPhrase;
struct SavedPage;

/// Tells whether an engine's top pages are still the pages that it ranked.
class ChangeCheck {
public:
    ChangeCheck(AnalysisRun &run, const CAnalyzerInfo &info, const CriticPhrase &phrase);

    /// Downloads the pages and gives each that has changed its reason.
    void CheckForChangeIndicators(CCriticComparisonPages &pages);
    /// The page, from the engine's copy of it, by the engine's rules.
    static QString ApplyCacheCleanup(QString copy, const QString &rules);

private:
    enum Cache { NoCache, SameAsCache, NotAsCache };

    ReasonsEnum Check(CCriticComparisonPage &page);
    Cache CompareWithCache(CCriticComparisonPage &page, const SavedPage &saved) const;
    bool ApplyCacheParseStart(QString &copy, const QString &address) const;
    void WithdrawCacheVerdicts(CCriticComparisonPages &pages) const;

    AnalysisRun &m_run;
    const CAnalyzerInfo &m_info;
    const CriticPhrase &m_phrase;
    const QString m_engine; ///< its pack name
    bool m_anyCacheMatched = false;
    int m_cacheMismatches = 0;
};
