#pragma once

#include <QStringList>

/// The missions that were used last. The user store keeps them.
namespace OpenFileRegistry {
inline constexpr int Capacity = 10;

/// The newest first.
QStringList Files();
void RegisterSavedFile(const QString &path);
/// Takes the path off the list.
void CheckFile(const QString &path);
} // namespace OpenFileRegistry
