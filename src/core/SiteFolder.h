#pragma once

#include <QString>

/// Where dialogs begin that ask for pages of the user's web site: in the folder that one of them led to last,
/// at first among the documents.
namespace SiteFolder {
QString Last();
void Remember(const QString &folder);
} // namespace SiteFolder
