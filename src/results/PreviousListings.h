#pragma once

#include "results/CReportsResults.h"

#include <QHash>
#include <QSet>

struct MissionDataType;

/// An address as runs are compared by it: without scheme and last slash.
QString PlainAddress(const QString &url);

/// The previous run's results by engine and keyword, without the searches that failed. An
/// engine's results also stand under the name that it has now.
class PreviousListings {
public:
    PreviousListings(const CReportsResults &previousResults, const MissionDataType &mission);

    QList<RankingResult> Of(const QString &engine, const QString &keyword) const;
    /// Then a page that is not among its listings may have ranked all the same.
    bool HasFailed(const QString &engine, const QString &keyword) const;

private:
    QHash<std::pair<QString, QString>, QList<RankingResult>> m_listings;
    QSet<std::pair<QString, QString>> m_failed;
};
