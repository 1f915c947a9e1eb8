#pragma once

#include "manager/FolderListing.h"

#include <QFileSystemWatcher>
#include <QTimer>

/// Keeps the listing of one folder up to date. Logs, locks and other files that match none of the
/// patterns come and go unreported.
class FileSystemWatcher : public QObject {
    Q_OBJECT
public:
    FileSystemWatcher();

    /// Lists the folder at once, without a report.
    void Watch(const QString &folder, const QStringList &patterns);
    /// Looks now, and reports what is new.
    void Check();
    const FolderListing &Listing() const { return m_listing; }

signals:
    /// Also when the folder goes or comes back.
    void Changed();

private:
    FolderListing List(const QString &folder);

    QFileSystemWatcher m_system;
    QTimer m_nextLook;
    QStringList m_patterns;
    FolderListing m_listing;
};
