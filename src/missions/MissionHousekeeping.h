#pragma once

#include <QString>

/// Files that runs leave in a results folder.
namespace MissionHousekeeping {
/// Every report, history and stored page of ranking missions.
void RemoveOldReporterFiles(const QString &folder);
/// The stored result pages only.
void CleanUpFiles(const QString &folder);
/// With PRINTPATTERNS on the command line the download engine notes its requests there.
void OpenPatternLog();
} // namespace MissionHousekeeping
