#pragma once

#include <QStringList>

class CFileList;
struct EarlierInstallation;

/// The scheduler's events, as far as they name files.
namespace ScheduledEvents {
/// The paths of the files with lists of missions that they name.
QStringList ListFiles();

/// Takes over the earlier installation's events, and makes them run this program and the
/// missions in their new places.
void UpgradeScheduler(const EarlierInstallation &earlier, const CFileList &migrated);
} // namespace ScheduledEvents
