#pragma once

#include <QStringList>

namespace CommonProcs {
/// Whether both paths lead to one file or folder that exists, by whatever links and spellings.
bool IsSameFile(const QString &first, const QString &second);
/// Where the path leads by all links in it, also where the file or folder is still to come.
QString RealPath(const QString &path);
/// Where the links among a folder's files lead.
QStringList LinkedFiles(const QString &folder);
} // namespace CommonProcs
