#pragma once

#include <QString>

namespace MissionModule {

/// Whether the page matches any line of a rule; "{@IFMISSING}" turns a line's test round.
bool MatchesAnyPattern(const QString &packName, const QString &patterns, const QString &page,
                       bool evaluateMacros = true);
/// The same for a page that is in upper case already.
bool MatchesAnyPatternInUpperCase(const QString &packName, const QString &patterns, QStringView upperPage,
                                  bool evaluateMacros = true);

/// The next file that the page includes, by the job's IncludeFiles; empty when there is
/// none. `index` counts the addresses given so far and begins again after the last.
QString FindNextIncludeUrl(const QString &includeFiles, int &index, const QString &engineName, int searchType,
                           const QString &page);
} // namespace MissionModule
