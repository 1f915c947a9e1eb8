#pragma once

#include <QString>

class FileLock;

/// Makes the missing folders of the path, up to its last separator. False when that fails or
/// the path cannot be a name.
bool InsurePath(const QString &path);

/// Makes a new folder for prepared reports, which only the user can read, and gives its path with
/// a separator at the end. The caller removes it, and holds the lock as long as it is in use: folders
/// that nobody holds were left by killed programs and go now. Throws RunTimeError when none can be made.
QString tempPath(FileLock &inUse);

/// Files with the same key would replace each other in one folder, on some servers at least.
QString NameKey(const QString &file);
