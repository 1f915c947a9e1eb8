#pragma once

#include <QStringList>

/// What a folder holds at one moment, as far as a list cares.
struct FolderListing {
    struct File {
        QString Name;
        qint64 Size = 0;
        qint64 Written = 0; ///< seconds since 1970
        QString Stamp; ///< another one after every change, even within a second

        double LastWrite() const;
        bool operator==(const File &) const = default;
    };
    /// The files that match one of the patterns, each once, and the folders that are not hidden.
    static FolderListing Of(const QString &folder, const QStringList &patterns);
    static QString MissingFolderText();
    /// The name is taken as the disk spells it, whatever characters it holds.
    QString PathOf(const QString &name) const;

    bool operator==(const FolderListing &) const = default;

    QString Folder;
    QList<File> Files;
    QStringList Folders;
    QString Problem; ///< for the user: why nothing could be listed
};
