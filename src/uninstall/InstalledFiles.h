#pragma once

#include <QStringList>

/// An installation, known by the list of its files that cmake --install leaves in it.
class InstalledFiles {
public:
    explicit InstalledFiles(const QString &list);
    /// The one that the running code belongs to; in a build folder none is present.
    static InstalledFiles OfThisLibrary();

    /// The list goes last: while it is there, so may anything else be.
    bool IsPresent() const;
    /// Whether the user has a second installation: in the menu, in the search path, or started before.
    bool HasOthers() const;
    QString Prefix() const { return m_prefix; }

    /// A line for each file that stays. The uninstaller itself then stays too, for another try.
    QStringList Remove() const;
    /// Brings the desktop's tables of programs and file types, which all programs share, up to date.
    void ReregisterSharedComponents() const;

private:
    QString InPrefix(const QString &entry) const { return m_prefix + u'/' + entry; }
    QStringList RemoveEntries(const QStringList &entries) const;
    bool RemoveEntry(const QString &entry) const;

    QString m_prefix; ///< empty without an installation
};
