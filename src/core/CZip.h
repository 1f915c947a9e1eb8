#pragma once

#include <QString>

namespace CZip {
/// Adds files (several joined by "|") to the archive, names without folders. After a
/// failure the archive is as it was.
bool ZipFile(const QString &inputFiles, const QString &archive);
} // namespace CZip
