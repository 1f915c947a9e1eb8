#pragma once

#include "manager/ListColumns.h"

#include <array>

/// What the list tells of one mission, and the cache keeps.
struct MissionSummary {
    static constexpr int FieldCount = int(ListField::Last);

    QString &operator[](ListField field) { return Texts[int(field) - 1]; }
    const QString &operator[](ListField field) const { return Texts[int(field) - 1]; }
    QString CompareString(ListField field) const;

    std::array<QString, FieldCount> Texts;
    QString Stamp; ///< of the file when it was read; empty when it could not be read
    double LastWrite = 0;
    double LastRun = 0;

    bool IsReadable() const { return !Stamp.isEmpty(); }
};
