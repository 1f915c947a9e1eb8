#pragma once

#include <QStringList>

/// The missions that were used last. The user store keeps them.
namespace OpenFileRegistry {
/// The newest ten, the newest first.
QStringList Files();
/// Two hundred: a night's scheduled runs must not push out where the user's other missions lie.
QStringList AllFiles();
void RegisterSavedFile(const QString &path);
/// Takes the path off the list.
void CheckFile(const QString &path);
} // namespace OpenFileRegistry
