#pragma once

#include <QString>

/// The user's own key for the web API of a search engine.
struct GoogleWebAPI {
    QString LicenseKey;
    bool AlwaysUse = false; ///< in place of the plain search engine

    static GoogleWebAPI Load();
    void Store() const;
};

/// The user's account with the keyword research service, enciphered in the user's store.
struct WordTrackerAccount {
    QString UserName;
    QString Password;
    bool UseFullVersion = false;

    static WordTrackerAccount Load();
    void Store() const;
};

/// Where the log-analysis product is.
struct LoglumenLogon {
    enum Service { None = 0, OnDemand = 1, Local = 2 };

    int OptLglmService = None;
    QString ServerName;
    QString Port;

    /// A local installation is found by its host and port.
    bool IsComplete() const { return OptLglmService != Local || !(ServerName.isEmpty() || Port.isEmpty()); }

    static LoglumenLogon Load();
    void Store() const;
};
