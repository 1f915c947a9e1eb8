#pragma once

#include <QStringList>

/// The desktop entry that starts the scheduler when the user logs in.
namespace SchedulerAutostart {
/// Starts the scheduler out of sight.
QStringList Command();
QString EntryPath();
/// False also when the entry was switched off in the desktop's own settings.
bool IsOn();
/// Whether the entry starts another scheduler than this program: that of a second installation.
bool StartsAnother(const QString &program);
/// Where the scheduler that it starts is gone with its installation, it starts this one's from now on.
void Renew();
/// Writes or removes the entry. Throws when that fails.
void Switch(bool on);
} // namespace SchedulerAutostart
