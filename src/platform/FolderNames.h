#pragma once

#include <QString>

/// Spares the listing of a large folder whenever a new file is about to get its name.
namespace FolderNames {
/// Whether an entry of the folder may have the name, in any letter case. False is certain.
bool MayHold(const QString &folder, const QString &name);
/// Events run while a large folder is read for the first time, so that no new file waits for it.
void GetToKnow(const QString &folder);
} // namespace FolderNames
