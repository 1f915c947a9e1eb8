#include "platform/CCollectionEx.h"

#include "platform/CommonModule.h"

#include <QCollator>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
// No caller's key begins like this.
constexpr char16_t GeneratedPrefix[]{0, u'\r', u'\n', 0};
} // namespace

CollectionKeys::CollectionKeys() = default;

const QStringList &CollectionKeys::Sorted() const
{
    if (!m_sorted) {
        QCollator order;
        order.setCaseSensitivity(Qt::CaseInsensitive);
        m_sorted = m_keys;
        std::stable_sort(m_sorted->begin(), m_sorted->end(),
                         [&order](const QString &a, const QString &b) { return order.compare(a, b) < 0; });
    }
    return *m_sorted;
}

int CollectionKeys::IndexOf(const QString &key) const
{
    const QString folded = Folded(key);
    const auto place = m_index.constFind(folded);
    if (place == m_index.constEnd())
        return -1;
    if (*place < m_validUpTo)
        return *place;
    Reindex(m_validUpTo);
    return m_index.value(folded);
}

int CollectionKeys::Insert(const std::optional<QString> &key, int before, int after)
{
    const int position = before != 0 ? before : after;
    if ((before != 0 && after != 0) || position < 0 || position > Count())
        throw RunTimeError(ErrorNumber::InvalidCall, u"CCollectionEx"_s,
                           u"No such place in the collection."_s);

    const QString added = key
        ? *key
        : QString(reinterpret_cast<const QChar *>(GeneratedPrefix), 4) + QString::number(m_runningNumber);
    const QString folded = Folded(added);
    if (m_index.contains(folded))
        throw RunTimeError(ErrorNumber::DuplicateKey, u"CCollectionEx"_s,
                           u"The key \"%1\" is in the collection already."_s.arg(added));

    const int index = before != 0 ? before - 1 : after != 0 ? after : Count();
    m_keys.insert(index, added);
    m_index.insert(folded, index);
    m_validUpTo = std::min(m_validUpTo, index);
    if (m_validUpTo == Count() - 1)
        m_validUpTo = Count();
    ++m_runningNumber;
    m_sorted.reset();
    return index;
}

void CollectionKeys::RemoveAt(int index)
{
    m_index.remove(Folded(m_keys.at(index)));
    m_keys.removeAt(index);
    m_validUpTo = std::min(m_validUpTo, index);
    m_sorted.reset();
}

void CollectionKeys::Clear()
{
    m_keys.clear();
    m_index.clear();
    m_validUpTo = 0;
    m_sorted.reset();
}

QString CollectionKeys::Folded(const QString &key) const
{
    return m_caseSensitive ? key : CommonModule::UpperCaseText(key);
}

void CollectionKeys::Reindex(int from) const
{
    for (int index = from; index < Count(); ++index)
        m_index.insert(Folded(m_keys.at(index)), index);
    m_validUpTo = Count();
}
