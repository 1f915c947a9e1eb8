#pragma once

#include "platform/RunTimeError.h"

#include <QHash>
#include <QList>
#include <QStringList>
#include <QVariant>

#include <optional>

/// The keys of a keyed collection, in the order of its items.
class CollectionKeys {
public:
    CollectionKeys();

    bool CaseSensitive() const { return m_caseSensitive; }
    void SetCaseSensitive(bool caseSensitive) { m_caseSensitive = caseSensitive; }

    int Count() const { return int(m_keys.size()); }
    const QStringList &Keys() const { return m_keys; }
    const QStringList &Sorted() const;

    /// Index from 0 of the key, -1 without it.
    int IndexOf(const QString &key) const;
    /// Enters the key (a generated one when none is given) and returns its index.
    int Insert(const std::optional<QString> &key, int before, int after);
    void RemoveAt(int index);
    void Clear();

private:
    QString Folded(const QString &key) const;
    void Reindex(int from) const;

    QStringList m_keys;
    mutable QHash<QString, int> m_index;
    mutable int m_validUpTo = 0; ///< entries of m_index are right below this index
    mutable std::optional<QStringList> m_sorted;
    qint32 m_runningNumber = 0;
    bool m_caseSensitive = false;
};

/// An ordered list whose items are also reached by a text key. Positions count from 1.
template <class T = QVariant> class CCollectionEx {
public:
    int Count() const { return m_keys.Count(); }

    /// Adds at the end, or before or after a position. A key that is taken is an error.
    void Add(const T &item, const std::optional<QString> &key = std::nullopt, int before = 0, int after = 0)
    {
        m_items.insert(m_keys.Insert(key, before, after), item);
    }
    void AddIfMissing(const T &item, const QString &key)
    {
        if (!Exists(key))
            Add(item, key);
    }

    bool Exists(const QString &key) const { return m_keys.IndexOf(key) >= 0; }
    bool Exists(int position) const { return position >= 1 && position <= Count(); }

    const T &Item(const QString &key) const { return m_items.at(Found(key)); }
    const T &Item(int position) const { return m_items.at(Found(position)); }
    T &Item(const QString &key) { return m_items[Found(key)]; }
    T &Item(int position) { return m_items[Found(position)]; }
    T ItemOrDefault(const QString &key, const T &defaultValue) const
    {
        const int index = m_keys.IndexOf(key);
        return index < 0 ? defaultValue : m_items.at(index);
    }
    T ItemOrDefault(int position, const T &defaultValue) const
    {
        return Exists(position) ? m_items.at(position - 1) : defaultValue;
    }

    /// A new item under an existing key moves to the end.
    void SetItem(const QString &key, const T &item)
    {
        const T copy = item; // it may be the very item that goes
        if (Exists(key))
            Remove(key);
        Add(copy, key);
    }
    void SetItem(int position, const T &item) { m_items[Found(position)] = item; }

    void Remove(const QString &key) { RemoveIndex(Found(key)); }
    void Remove(int position) { RemoveIndex(Found(position)); }
    void RemoveAll()
    {
        m_keys.Clear();
        m_items.clear();
    }

    const QList<T> &Items() const { return m_items; }
    const QStringList &Keys() const { return m_keys.Keys(); }
    /// Without regard to case, by the user's locale; kept until the next change.
    const QStringList &KeysSorted() const { return m_keys.Sorted(); }

    bool CaseSensitiveKeys() const { return m_keys.CaseSensitive(); }
    /// To be chosen before the first item is added.
    void SetCaseSensitiveKeys(bool caseSensitive) { m_keys.SetCaseSensitive(caseSensitive); }

    auto begin() const { return m_items.cbegin(); }
    auto end() const { return m_items.cend(); }

private:
    int Found(const QString &key) const
    {
        const int index = m_keys.IndexOf(key);
        if (index < 0)
            throw RunTimeError(ErrorNumber::InvalidCall, QStringLiteral("CCollectionEx"),
                               QStringLiteral("No item under the key \"%1\".").arg(key));
        return index;
    }
    int Found(int position) const
    {
        if (!Exists(position))
            throw RunTimeError(ErrorNumber::OutOfRange, QStringLiteral("CCollectionEx"),
                               QStringLiteral("No item at position %1.").arg(position));
        return position - 1;
    }
    void RemoveIndex(int index)
    {
        m_keys.RemoveAt(index);
        m_items.removeAt(index);
    }

    CollectionKeys m_keys;
    QList<T> m_items;
};
