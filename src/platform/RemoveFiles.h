#pragma once

#include <QString>

namespace CommonModule {
/// Deletes every file of the folder that matches a pattern with "*" and "?". The pattern is an
/// argument of its own because the name of a real file can hold these characters too.
void RemoveFiles(const QString &folder, const QString &pattern, bool ignoreErrors = false);
} // namespace CommonModule
