#pragma once

#include <QStringList>

/// What the programs have left with the user. Those that remove answer with a line for each thing
/// that stays.
namespace UserFiles {
/// Never anybody's home folder, nor one above it.
bool MayBeDeleted(const QString &folder);
/// Links are removed, not followed. Hidden folders, such as a version control's, are not entered.
QStringList DeleteFolder(const QString &folder);
/// That of the given scheduler, not of a second installation's.
QStringList RemoveLogInStart(const QString &scheduler);
/// The settings outside the program folder, but for those that another product of the family,
/// which is still installed, uses too.
QStringList RemoveSettings();

/// True when nothing of that name is left.
bool Unlink(const QString &path);
/// Why the last Unlink failed.
QString FileFailure(const QString &path);
} // namespace UserFiles
