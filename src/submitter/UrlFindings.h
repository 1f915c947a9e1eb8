#pragma once

#include "core/CDataStore.h"

#include <QStringList>

/// What ranking missions found out about pages (URLFound.dat), as it concerns a submission to a
/// site: the findings at the search engines that the site feeds. Addresses have their scheme.
class UrlFindings {
public:
    UrlFindings();

    /// Whether the page had that position, or a better one, within the last days.
    bool IsRanking(const QString &url, const QString &site, int position, int days) const;
    /// The page need not be submitted again.
    void DropRecommendations(const QStringList &urls, const QString &site);

private:
    CDataStore m_store;
};
