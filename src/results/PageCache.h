#pragma once

#include <QString>

/// Pages of the web, as runs have downloaded them. Later runs replace and remove what lies here, so
/// nothing of the user's may.
namespace PageCache {
QString Folder();
bool Holds(const QString &path);
} // namespace PageCache
