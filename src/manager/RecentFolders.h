#pragma once

#include <QStringList>

/// The thirty folders that a list showed last, the present one first; never none. The settings
/// keep each under a letter, and the order of the letters.
class RecentFolders {
public:
    /// `key` begins the names of the settings. Until a folder was shown it is the `first`, or that of the
    /// missions.
    explicit RecentFolders(const QString &key, const QString &first = {});

    QStringList Folders() const;
    /// Puts the folder first. It is to be spelled as on the disk.
    void Add(const QString &folder);
    void Remove(const QString &folder);

private:
    QString Letters() const;
    void SetLetters(const QString &letters);
    QString FolderOf(QChar letter) const;
    void BeginIfEmpty();

    QString m_key;
    QString m_first;
};
