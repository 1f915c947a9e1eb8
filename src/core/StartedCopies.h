#pragma once

#include <QStringList>

/// The copies of the main program that this user has started: they share the user's settings.
namespace StartedCopies {
void Remember();
/// The folders of their programs. Some may be gone.
QStringList Folders();
} // namespace StartedCopies
