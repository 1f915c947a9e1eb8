#pragma once

#include "reportstore/Failures.h"

#include <QVariant>

/// The item that has this position from 1, given as a number or as its text.
template <class T> T *Numbered(const QList<T *> &items, const QVariant &index)
{
    T *item = items.value(index.toInt() - 1);
    if (!item)
        Failures::Raise(ErrorNumber::InvalidCall,
                        QStringLiteral("No item under the key \"%1\".").arg(index.toString()));
    return item;
}
