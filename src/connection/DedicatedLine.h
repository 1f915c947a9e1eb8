#pragma once

#include <QStringList>

/// How the program finds out whether the Internet can be reached.
struct DedicatedLine {
    static DedicatedLine Read();
    void Write() const;

    /// Whether one of the confirmation pages comes, through the user's proxy; true when there is
    /// none to ask for. Events run meanwhile.
    bool VerifyDedicatedHost() const;
    bool IsTested() const;

    static constexpr int MostPages = 3;
    static constexpr int LongestTimeout = 999;

    QStringList ConfirmationPages;
    int Timeout = 15; ///< seconds for each page
    bool AutoConnect = false; ///< a failed test does not open the connection's settings
};
