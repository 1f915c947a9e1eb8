#pragma once

#include <QDateTime>
#include <QStringList>

/// Which files join an upload queue, and which of it are worth a submission.
namespace PageQueue {
/// The folder's own web pages but the bulletin; with a valid time only those changed since.
QStringList WebPagesIn(const QString &folder, const QDateTime &changedSince = {});
/// Those of the files that the queue lacks, each once. Letter case does not count.
QStringList NewFiles(const QStringList &queue, const QStringList &files);
/// The names that the queue's web pages have on the server.
QStringList PageNames(const QStringList &queue);
/// The file of an entry as the disk spells it; empty when there is none.
QString FileOf(const QString &entry);
} // namespace PageQueue
