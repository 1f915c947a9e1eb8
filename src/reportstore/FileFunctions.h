#pragma once

#include <QStringList>

class QFile;

/// Files of exports and of users' own data.
namespace FileFunctions {
void OpenToRead(QFile &file);
QByteArray GetFile(const QString &path);
/// Makes the last folder of the path only: a mistyped store is not to grow a tree. False if it was there.
bool CreateMissingFolders(const QString &path);
/// A file that is not there counts as deleted.
void deleteFile(const QString &path);
/// The target is replaced when the copy is whole. A file that is its own target stays as it is.
void copyFile(const QString &source, const QString &target);
/// The folder's files that have that name, in which the first "*" stands for any text.
QStringList MatchingFiles(const QString &folder, const QString &pattern);

/// The fields of a comma-separated line; an empty last one is not among them.
QStringList getCsvFieldsArray(QStringView line);
} // namespace FileFunctions
