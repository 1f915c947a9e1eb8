#pragma once

#include "core/GlobalModule.h"

#include <QStringList>

/// The lines of a rule, as engine definitions hold them.
namespace RuleLines {
inline const QString LineEnd = QStringLiteral("\r\n");
/// Between the parts of a line.
inline const QString Separator = QStringLiteral("{@}");

inline QStringList All(const QString &rules)
{
    return rules.split(LineEnd, Qt::SkipEmptyParts);
}

/// Without blanks around them.
inline QStringList Trimmed(const QString &rules)
{
    return GlobalModule::Split(rules, LineEnd).sliced(1);
}

/// For rules that an empty line ends.
inline QStringList UpToEmpty(const QString &rules)
{
    const QStringList lines = rules.split(LineEnd);
    return lines.first(lines.contains(QString()) ? lines.indexOf(QString()) : lines.size());
}

/// Removes the mark, in upper case, by which a line holds for pages without its text.
inline bool TakeAbsenceMarker(QString &line)
{
    const QString marker = QStringLiteral("{@IFMISSING}");
    const bool isMarked = line.startsWith(marker);
    if (isMarked)
        line.remove(0, marker.size());
    return isMarked;
}
} // namespace RuleLines
