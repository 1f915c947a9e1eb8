#pragma once

#include "updates/VersionFile.h"

class UpdateHost;

/// Brings single files up to date, as the update site's version file says.
class CUpdates {
public:
    explicit CUpdates(UpdateHost &host);

    /// False when it cannot be had, names no file, or the user stopped it.
    bool GetVerFile(const QString &sFileName);

    enum class Mode { Interactive = 0, Unattended = 1, TestOnly = 2 };
    /// True when a newer version was installed, set aside for the next start, or shown in the
    /// browser; with TestOnly when there is one. The user knows the file as `sUserName`.
    bool CheckUpdate(const QString &sFileName, VersionNumber CurrVersion, Mode mode,
                     const QString &sUserName);

    /// Why the latest attempt that failed did so, for the user.
    QString Problem() const { return m_problem; }

    // Of the last CheckUpdate. Once the user has stopped a download, each is cancelled.

    bool UserCanceled() const { return m_check.UserCanceled; }
    bool UpdateError() const { return m_check.UpdateError; }
    /// Nothing for a file that the site does not list.
    const std::optional<UpdateEntry> &Entry() const { return m_check.Entry; }

private:
    struct Check {
        QString FileName{};
        QString UserName{};
        VersionNumber CurrVersion = 0;
        bool Interactive = false;
        std::optional<UpdateEntry> Entry{};
        bool UserCanceled = false;
        bool UpdateError = false;
    };

    /// False when the work throws.
    template <class Work> bool Succeeds(Work work);
    bool Update();
    bool MayInstall();
    void NoteInRunLog() const;
    /// Empty when no address gave it, or the user said no.
    QString DownloadInstaller();
    bool MayDownloadInstaller() const;
    bool IsStopConfirmed();
    bool UseInstaller(const QString &path);
    bool AskToExit(const QString &question);
    bool DownloadUpdate();
    void ShowMessage();
    void Browse(const QString &address);

    UpdateHost &m_host;
    VersionFile m_versions;
    Check m_check;
    bool m_stopped = false;
    QString m_problem;
};
