#include "download/SearchQueue.h"

#include <algorithm>

void SearchQueue::Insert(const SearchJob &search, qint64 place)
{
    if (Contains(search))
        return;
    m_first = std::min(m_first, place);
    m_last = std::max(m_last, place);
    m_order.emplace(place, search);
    m_places.insert(search->ID(), place);
    m_engines[search->EngineName()].insert(place);
}

bool SearchQueue::Remove(const SearchJob &search)
{
    const auto found = m_places.constFind(search->ID());
    if (found == m_places.cend())
        return false;
    const qint64 place = *found;
    const auto engine = m_engines.find(search->EngineName());
    engine->erase(place);
    if (engine->empty())
        m_engines.erase(engine);
    m_places.erase(found);
    m_order.erase(place);
    return true;
}

void SearchQueue::Clear()
{
    *this = SearchQueue();
}

QList<SearchJob> SearchQueue::All() const
{
    QList<SearchJob> searches;
    searches.reserve(Count());
    for (const auto &[place, search] : m_order)
        searches.append(search);
    return searches;
}

QList<SearchJob> SearchQueue::OfEngine(const QString &engine) const
{
    QList<SearchJob> searches;
    if (const auto places = m_engines.constFind(engine); places != m_engines.cend()) {
        for (const qint64 place : *places)
            searches.append(m_order.at(place));
    }
    return searches;
}
