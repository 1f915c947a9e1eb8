#pragma once

#include "core/DefinitionItems.h"

#include <QString>

class KeyedDataFile;

/// The name of a row of a table of items. Any other does not compile.
template <const auto &Table> class NameIn {
public:
    consteval NameIn(const char16_t *name)
        : m_item(Find(name))
    {
    }
    const DefinitionItem &Item() const { return *m_item; }

private:
    static consteval const DefinitionItem *Find(const char16_t *name)
    {
        for (const DefinitionItem &item : Table) {
            qsizetype same = 0;
            while (same < item.Name.size() && name[same] == item.Name.utf16()[same])
                ++same;
            if (item.What != DefinitionItem::Heading && same == item.Name.size() && name[same] == 0)
                return &item;
        }
        throw "There is no such item.";
    }

    const DefinitionItem *m_item;
};

/// What is said of one engine or site, item by item in the kind that the item has. A missing one has
/// the default that its table names.
template <const auto &Table> class Definition {
public:
    using Name = NameIn<Table>;

    QString Text(Name item) const;
    bool Has(Name item) const;
    double Number(Name item) const;
    int WholeNumber(Name item) const;
    bool Boolean(Name item) const;

    // For items whose names are not known beforehand
    KeyedDataFile &Store() const { return m_store; }
    QString Key(const QString &item) const { return m_prefix + item; }

protected:
    Definition(KeyedDataFile &store, const QString &prefix)
        : m_store(store)
        , m_prefix(prefix)
    {
    }

private:
    KeyedDataFile &m_store;
    QString m_prefix; ///< of its keys
};

extern template class Definition<DefinitionItems::OfEngines>;
extern template class Definition<DefinitionItems::OfSites>;
