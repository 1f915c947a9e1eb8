#pragma once

#include "core/Containers.h"
#include "upgrade/EarlierInstallation.h"
#include "upgrade/MigrationChoices.h"

#include <functional>
#include <optional>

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

    /// Lets the user change the proposal; nothing when the user cancels.
    using Chooser = std::function<std::optional<MigrationChoices>(const QString &explanation,
                                                                  const MigrationChoices &proposal)>;
    /// Tells the user of a failure.
    void UpgradeDataFiles(bool bShownFromMenu, const Chooser &choose);
    /// By what UpgradeDataFiles has migrated.
    void UpgradeScheduler() const;

private:
    bool WantsSettings() const;

    const EarlierInstallation m_earlier = EarlierInstallation::Find();
    CFileList m_migrated;
};
} // namespace MainProgram
