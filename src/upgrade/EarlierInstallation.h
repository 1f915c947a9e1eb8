#pragma once

#include <QStringList>

/// Where an earlier version of the program has left its files.
struct EarlierInstallation {
    QString PreviousAppPath; ///< its folder; empty when none is known
    QString PreviousExePath; ///< empty when its program is gone

    static EarlierInstallation Find();
    /// Where the oldest versions kept the user's settings, outside their own folder.
    static QString WindowsDirectory();
    /// Empty when none of the files exists.
    static QString FirstExisting(const QStringList &paths);

    QString File(const QString &name) const;
};
