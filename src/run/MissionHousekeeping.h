#pragma once

#include <QString>

/// Files that runs leave in a results folder.
namespace MissionHousekeeping {
/// Every report, history and stored page of ranking missions.
void RemoveOldReporterFiles(const QString &folder);
/// The stored result pages only.
void CleanUpFiles(const QString &folder);
} // namespace MissionHousekeeping
