#pragma once

#include "manager/ListColumns.h"

#include <QList>

struct MissionSummary;

/// A kind of mission as the list knows it, or all kinds together.
struct ListKind {
    int Number; ///< 0 for all kinds
    int Type; ///< the main window's code for it
    QString Name{};
    QString FilterText{};
    QString Extension{};
    QList<ListColumn> Columns{};
    /// False for a file that holds no such mission. Null: the files are never opened.
    bool (*ReadMissionInfo)(const QString &path, MissionSummary &summary) = nullptr;
    /// Null: it has never any.
    bool (*HasReports)(const QString &path) = nullptr;
    bool IsSchedulable = false;

    QString NewRowText() const;
};

namespace ListKinds {
const QList<ListKind> &All();
/// Null for a file of no known kind.
const ListKind *OfFile(const QString &name);
} // namespace ListKinds
