#pragma once

#include "updates/CUpdates.h"

class KeyedDataFile;

/// One update check: engine definitions, bulletins, the other stores, then programs. The stores
/// in memory are loaded anew in their places.
class UpdateRun {
public:
    explicit UpdateRun(UpdateHost &host);

    /// With `bVerbose` the user is told the outcome. False when something failed; what the user
    /// declined did not.
    bool GetUpdates(bool bConnect, bool bVerbose, bool bGetBulletin);

private:
    /// The failures that are counted over time.
    enum class Failure { None, VersionFile, Configuration };

    // The steps. Those that answer False end the check.

    void GetAll(bool bGetBulletin);
    void OfferStop(bool running);
    bool GetStore(KeyedDataFile &store, const QString &file, const QString &title,
                  int *latestVersion = nullptr);
    bool GetBulletin(const QString &file, const QString &keyPrefix);
    void GETKBSUBSCRIPTIONS();
    /// The description of the release that was installed; nothing when none was.
    template <class Store>
    std::optional<QString> GetKBFile(Store &KB, const QString &KBFile, const QString &title);
    void GetPrograms();
    /// True when one was installed.
    bool GetProgramUpdates(const QString &sSpecialProfilePrefix);
    bool GetModuleUpdate(const QString &installer, VersionNumber version);
    /// CheckUpdate, whose outcome is remembered until the end.
    bool Check(const QString &file, VersionNumber version, const QString &title);
    bool MayGoOn() const { return !m_checker.UpdateError() && !m_checker.UserCanceled(); }

    /// The page that tells of a failure that lasts; empty as long as it may pass.
    QString CountFailure() const;
    void TellOutcome(const QString &failurePage) const;

    UpdateHost &m_host;
    CUpdates m_checker;
    Failure m_counted = Failure::None;
    bool m_updated = false;
    bool m_failed = false;
    bool m_declined = false;
};
