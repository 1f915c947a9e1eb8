#pragma once

/// What the scheduler does at its start after the suite was installed over an earlier version, or moved.
namespace RkSched3::CUpgradeMgr {
/// The main program has offered to take over the earlier version's settings.
bool Upgraded();
/// Has it do so, and waits for that while events run.
void Upgrade();
/// Without a file of events, makes one of the earlier version's.
void ImportLegacySchedulerIni();
/// Makes the events point to today's main program, and to missions that exist.
void UpgradeSchedulerIni();
} // namespace RkSched3::CUpgradeMgr
