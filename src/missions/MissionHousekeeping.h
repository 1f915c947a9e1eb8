#pragma once

#include <QString>

/// Files that runs leave in a results folder.
namespace MissionHousekeeping {
/// Every report, history and stored page of other ranking missions than this one.
void RemoveOldReporterFiles(const QString &folder, int missionId);
/// What the mission's run needs no longer: temporary files, and where it was chosen the stored pages.
void CleanUpFiles(const QString &folder, int missionId, bool storedPagesToo);
/// With PRINTPATTERNS on the command line the download engine notes its requests there.
void OpenPatternLog();
} // namespace MissionHousekeeping
