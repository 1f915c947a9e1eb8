#pragma once

#include "connection/DownloadFile.h"
#include "updates/VersionFile.h"

/// One attempt at a file of the update site. It lies below a name of our own in the folder
/// "updates" until it has passed its tests, and goes with this object. Every step throws
/// RunTimeError with the reason why the file is of no use.
class UpdateDownload {
public:
    /// The name that the file is to have. Its ending tells the kind of a store.
    explicit UpdateDownload(const QString &name);
    ~UpdateDownload();
    Q_DISABLE_COPY_MOVE(UpdateDownload)

    /// Only a whole answer with status 200 will do.
    void Fetch(FileDownload download) const;
    /// Fetches, expands and measures it as the entry says.
    void Fetch(const UpdateEntry &entry, const QString &description,
               const std::function<bool()> &cancelled) const;
    QString Text() const;

    void RequireSize(qint64 size) const;
    void RequireSignature() const;
    /// A store has to load, and to be newer than the one in use.
    void RequireNewerStore(VersionNumber inUse) const;

    /// Into the program folder. A store that it replaces is kept.
    QString Install() const;
    /// Gives a program its name where it lies.
    QString Keep() const;

private:
    bool IsStore() const;
    QByteArray Bytes() const;

    QString m_name;
    QString m_path;
};
