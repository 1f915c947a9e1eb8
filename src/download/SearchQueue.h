#pragma once

#include "engines/EngineClass.h"

#include <QHash>
#include <QList>

#include <map>
#include <set>

/// Searches that wait, in order. A run may hold many thousands, so a search and an
/// engine's last one are found without walking them.
class SearchQueue {
public:
    int Count() const { return int(m_places.size()); }
    bool IsEmpty() const { return m_places.isEmpty(); }
    bool Contains(const SearchJob &search) const { return m_places.contains(search->ID()); }

    // A search that is queued already stays where it is.
    void Append(const SearchJob &search) { Insert(search, m_last + 1); }
    void Prepend(const SearchJob &search) { Insert(search, m_first - 1); }
    bool Remove(const SearchJob &search);
    void Clear();

    const std::map<qint64, SearchJob> &InOrder() const { return m_order; }
    QList<SearchJob> All() const;
    QList<SearchJob> OfEngine(const QString &engine) const;
    /// The places of each engine's searches; engines without any are left out.
    const QHash<QString, std::set<qint64>> &Engines() const { return m_engines; }

private:
    void Insert(const SearchJob &search, qint64 place);

    std::map<qint64, SearchJob> m_order;
    QHash<qint32, qint64> m_places; ///< by search
    QHash<QString, std::set<qint64>> m_engines;
    qint64 m_first = 0;
    qint64 m_last = -1;
};
