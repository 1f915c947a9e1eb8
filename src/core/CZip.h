#pragma once

#include <QList>
#include <QString>

#include <functional>

namespace CZip {
struct Entry {
    QString Path;
    QString Name; ///< in the archive
};
using Progress = std::function<void(double share)>;

/// Adds the files with their permissions, piece by piece. The answer is the cause of a failure,
/// after which the archive is as it was; empty without one.
[[nodiscard]] QString Pack(const QList<Entry> &files, const QString &archive, Progress progress = {});
/// The same for several files joined by "|", names without folders.
bool ZipFile(const QString &inputFiles, const QString &archive);
} // namespace CZip
