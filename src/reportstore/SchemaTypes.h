#pragma once

#include <QString>

/// Column types. Texts compare without regard to case; dates are texts "yyyy-MM-dd hh:mm:ss".
namespace Schema {
/// With AUTOINCREMENT a deleted row's number is never given again.
inline const QString Identity = QStringLiteral("INTEGER PRIMARY KEY AUTOINCREMENT");
inline const QString Text = QStringLiteral("TEXT COLLATE NOCASE");
inline const QString Integer = QStringLiteral("INTEGER");
inline const QString Boolean = QStringLiteral("BOOLEAN");
inline const QString Date = QStringLiteral("DATETIME");
inline const QString NotNull = QStringLiteral(" NOT NULL");
} // namespace Schema
