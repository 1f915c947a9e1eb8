#pragma once

class CFileList;
struct EarlierInstallation;

namespace ScheduledEvents {
/// Takes over the earlier installation's events, and makes them run this program and the
/// missions in their new places.
void UpgradeScheduler(const EarlierInstallation &earlier, const CFileList &migrated);
} // namespace ScheduledEvents
