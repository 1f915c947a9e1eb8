#pragma once

#include <QString>

/// Files that runs leave in a results folder, and how long a run took.
namespace MissionHousekeeping {
/// Every report, history and stored page of ranking missions.
void RemoveOldReporterFiles(const QString &folder);
/// The stored result pages only.
void CleanUpFiles(const QString &folder);
/// "1 Hour, 0 Mins, 5 Secs, "
QString FormatElapsedTime(int seconds);
} // namespace MissionHousekeeping
