#pragma once

#include <QString>

struct FolderListing;

/// What both lists do to their files. What the disk refuses is thrown as RunTimeError.
namespace ListedFiles {
enum class Extension {
    Kept, ///< a mission stays of its kind
    MayChange,
};
/// The name for what the user typed; empty when that is no name.
QString NewName(const QString &oldName, const QString &typed, Extension extension);
/// Scheduled events follow. False, after a message, when the new name is taken or the file is open: in a
/// window of this program (`isOpen`), or as a locked mission elsewhere.
bool Rename(const FolderListing &folder, const QString &oldName, const QString &newName, bool isOpen);
/// After the question, which the path ends. False when the user keeps the file.
bool Delete(const QString &path, const QString &question);
} // namespace ListedFiles
