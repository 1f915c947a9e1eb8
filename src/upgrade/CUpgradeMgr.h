#pragma once

#include "core/Containers.h"
#include "upgrade/EarlierInstallation.h"
#include "upgrade/MigrationChoices.h"

#include <functional>

/// The scheduler has a class of the same name.
namespace MainProgram {

/// Carries an earlier installation's settings, missions and scheduled events into this one.
class CUpgradeMgr {
public:
    /// This version has started here before.
    static bool Upgraded();
    /// The scheduler has started the program for the upgrade alone, and waits for it.
    static bool IsAwaited();
    static void SignalUpgradeDone();

    /// Before the program loads its settings. True when the user had the earlier ones copied:
    /// missions and events are then to follow.
    bool Upgrade();

    /// Lets the user change the proposal and migrates, unless the user cancels. Nothing else can be
    /// done meanwhile.
    using Chooser =
        std::function<void(const QString &explanation, const MigrationChoices &proposal,
                           const std::function<void(const MigrationChoices &choices)> &migrate)>;
    /// Tells the user of a failure.
    void UpgradeDataFiles(bool bShownFromMenu, const Chooser &choose);
    /// By what UpgradeDataFiles has migrated.
    void UpgradeScheduler() const;

private:
    bool WantsSettings() const;
    void Migrate(const MigrationChoices &choices, bool bShownFromMenu);

    const EarlierInstallation m_earlier = EarlierInstallation::Find();
    CFileList m_migrated;
};
} // namespace MainProgram
