#pragma once

#include "core/Containers.h"
#include "upgrade/EarlierInstallation.h"
#include "upgrade/MigrationChoices.h"

#include <QHash>

class KeyedDataFile;

/// Brings missions into another folder with their results, pages and templates, and makes them
/// refer to these in their new places. A move copies first: sources go only when all is done,
/// and only those whose copies have been compared with them.
class MissionMigration {
public:
    MissionMigration(const MigrationChoices &choices, const EarlierInstallation &earlier);

    /// Throws RunTimeError at the first failure.
    void Run();
    /// Those that can be run in the destination folder, also after a failure.
    const CFileList &Missions() const { return m_arrived; }
    /// The results folders from which a move took the results only, because they hold other files, too.
    const QStringList &KeptFolders() const { return m_keptFolders; }

private:
    void RequireDistinctNames() const;
    void RequireResults() const;
    void ShowProgress(const QString &name);
    void CopyMission(const QString &name);

    // First pass: what belongs to one mission

    void AdjustMission(const QString &path);
    void MigrateRanking(KeyedDataFile &mission);
    void MigrateSubmitter(const QString &path);
    void MigrateCritic(KeyedDataFile &mission);
    void MigratePage(KeyedDataFile &mission);
    QString MigrateTemplate(const QString &path);
    QString MakeResultsFolder(const QString &folder, const QString &newBase);
    QString CopyResults(const QString &folder, const QString &newBase, const QStringList &results,
                        bool shortenNames);
    QString CopyFile(const QString &path, const QString &newFolder);
    QString NewPlaceOfMission(const QString &path) const;

    // Second pass: what it names of the others

    void RelinkMission(const QString &name) const;
    void RelinkCritic(KeyedDataFile &mission) const;
    void RelinkUpload(KeyedDataFile &mission) const;
    QString NewPlaceOfFile(const QString &path) const;

    void LetEventsFollow() const;
    void RemoveSources();
    bool IsInUse(const QString &folder) const;
    void RemoveResults(const QString &folder);

    QString Source(const QString &name) const;
    QString Destination(const QString &name) const;

    const MigrationChoices m_choices;
    const EarlierInstallation m_earlier;
    const QStringList m_names;
    QString m_current; ///< the mission of the first pass
    QStringList m_copiedNames; ///< the others were not to be overwritten
    CFileList m_arrived;
    CFileList m_copiedFiles; ///< all but the missions
    QHash<QString, QString> m_newFolders; ///< by the old results folder
    QHash<QString, QStringList> m_results; ///< the names of what a move removes there, likewise
    QStringList m_keptFolders;
    int m_steps = 0;
};
