#pragma once

struct EarlierInstallation;

/// Takes over an earlier installation's settings, before the program loads its own.
namespace SettingsUpgrade {
/// What they replace is kept as .BAK.
void UpgradeSettingsFiles(const EarlierInstallation &earlier);

// Settings whose home has changed

void UpgradeConnectionSettings();
void UpgradeSMTPSettings();
} // namespace SettingsUpgrade
