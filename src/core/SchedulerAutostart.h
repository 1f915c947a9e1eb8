#pragma once

#include <QString>

/// The desktop entry that starts the scheduler when the user logs in.
namespace SchedulerAutostart {
QString EntryPath();
/// False also when the entry was switched off in the desktop's own settings.
bool IsOn();
/// Writes or removes the entry. Throws when that fails.
void Switch(bool on);
} // namespace SchedulerAutostart
