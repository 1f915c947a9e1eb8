#pragma once

#include "platform/Localisation.h"

#include <QByteArray>
#include <QDateTime>
#include <QString>

/// Exports one run day of a mission's history as three files for the report data store, and
/// runs the program that loads them there.
class CGlintboard {
public:
    struct Profile {
        QString Guid;
        QString Title;
        QString ReportTitle;
        QString RunTime; ///< as text, for every row
    };
    CGlintboard(double runDate, const Profile &profile);

    /// The data store; also makes the folder for the files in it.
    void SetGlintboardDataStorePath(const QString &folder);
    void SetGlintboardDBManagerPath(const QString &folder) { m_loaderFolder = folder; }
    void SetHistoryFileName(const QString &path) { m_historyFile = path; }

    /// False when a file could not be written, when there was nothing to export, or when the
    /// loader failed. It is waited for.
    bool ExportAllDB();
    /// Which of these it was, for the user.
    const QString &Problem() const { return m_problem; }

private:
    bool WriteDataFileFromMissionHistory();
    bool WriteConfigFile();
    bool WriteMetaFile();
    bool RunLoader();
    QString FileName(const QString &ending) const;
    bool WriteFile(const QString &ending, const QByteArray &content);

    Profile m_profile;
    QDateTime m_runDate;
    QString m_dataStore;
    QString m_exportFolder;
    QString m_loaderFolder;
    QString m_historyFile;
    QString m_problem;
    int m_lineCount = 0;
    int m_codePage = Localisation::Ansi;
};
