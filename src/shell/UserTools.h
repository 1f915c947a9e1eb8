#pragma once

#include <QStringList>

/// Other programs that the user starts from the Tools menu and the sidebar.
namespace UserTools {
inline constexpr int Capacity = 10;

QStringList Paths();
QString Caption(const QString &path);
/// Tells the user when the file is no program or there is no room; a known one stays where it is.
void Add(const QString &path);
void Remove(const QString &path);
/// Tells the user when it does not start.
void Run(const QString &path);
} // namespace UserTools
