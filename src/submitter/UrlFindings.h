#pragma once

#include "core/CDataStore.h"

#include <QHash>
#include <QStringList>

/// What ranking missions found out about pages (URLFound.dat), as it concerns a submission to a
/// site: the findings at the search engines that the site feeds. Addresses have their scheme.
class UrlFindings {
public:
    UrlFindings();

    /// Whether the page had that position, or a better one, within the last days.
    bool IsRanking(const QString &url, const QString &site, int position, int days) const;
    /// The pages need not be submitted again; they are given by the site that took them.
    void DropRecommendations(const QHash<QString, QStringList> &pages);

private:
    CDataStore m_store;
};
