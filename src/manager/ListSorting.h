#pragma once

#include "manager/ListColumns.h"
#include "platform/CommonModule.h"

#include <QList>

#include <algorithm>

/// The items in the order of their compare strings, whatever their letter case; among equals the
/// file name decides. `compareString` gets an item and a field.
template <class Item, class CompareString>
QList<const Item *> Sorted(const QList<const Item *> &items, ListOrder order, CompareString compareString)
{
    std::vector<std::pair<QString, const Item *>> keyed;
    keyed.reserve(items.size());
    for (const Item *item : items) {
        const QString key = std::invoke(compareString, *item, order.By) + QChar(0)
            + std::invoke(compareString, *item, ListField::FileName);
        keyed.emplace_back(CommonModule::UpperCaseText(key), item);
    }
    std::stable_sort(keyed.begin(), keyed.end(), [order](const auto &a, const auto &b) {
        return order.Descending ? b.first < a.first : a.first < b.first;
    });
    QList<const Item *> sorted;
    for (const auto &entry : keyed)
        sorted.append(entry.second);
    return sorted;
}
