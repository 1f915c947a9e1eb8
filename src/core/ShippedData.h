#pragma once

#include <QString>

namespace AppInfo {
/// By which a shipped or downloaded store is told from an older one. 0 for a file that does not
/// load as what its ending says: .cfg a keyed data file, .dat a record store.
double StoreVersion(const QString &path);
/// Holds downloads, and the stores that newer ones have replaced.
QString UpdatesFolder();
/// Copies a store there before it is replaced, since the user may have added to it. The answer is
/// the copy's path. Throws RunTimeError.
QString KeepStore(const QString &path);
} // namespace AppInfo
