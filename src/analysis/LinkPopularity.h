#pragma once

#include <QString>

#include <optional>

class CDataStore;
struct AnalysisRun;
struct CAnalyzerInfo;

/// How many pages link to a domain, as an engine tells it.
namespace ModAnalyzer {
struct LinkQuery {
    QString Engine;
    QString Pattern; ///< an address with {DOMAINNAME}; empty when no engine can count
};
/// That of the analysed engine, else that of LinkPopEngine.
LinkQuery FindLinkQuery(const CAnalyzerInfo &info);

/// Nothing when the engine's answer holds no count. Lets events run.
std::optional<int> CountLinks(AnalysisRun &run, const LinkQuery &query, const QString &domain,
                              CDataStore &statistics);

struct LinkCounts {
    QString DomainUsed;
    int NumLinks = 0;
    int AvgLinks = 0; ///< of the engine's top pages, from `statistics`; 0 when it is not known
    QString CompareDomainUsed{}; ///< of the first comparison page; empty when that was not counted
    int CompareNumLinks = 0;
};
/// Nothing when the analysed domain could not be counted. The current record of `statistics` stays.
std::optional<LinkCounts> GETPOPULARITYCOUNT(AnalysisRun &run, const CAnalyzerInfo &info,
                                             const LinkQuery &query, CDataStore &statistics);
} // namespace ModAnalyzer
