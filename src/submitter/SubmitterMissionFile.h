#pragma once

#include "core/CDataStore.h"
#include "submitter/SubmitterMission.h"

/// A submitter mission on disk (.smis). What a read found and the record does not know is
/// written back with it. Who writes holds the mission's MissionLock.
class SubmitterMissionFile {
public:
    explicit SubmitterMissionFile(const QString &fileName = {}) { SetFileName(fileName); }

    /// Empty for a mission that was never saved.
    QString FileName() const { return m_store.FileName(); }
    void SetFileName(const QString &path) { m_store.SetFileName(path); }

    /// Rows of renamed engines get the new name, at once in the file too; those of unknown
    /// engines are left out. Throws RunTimeError, whose description is meant for the user:
    /// ErrorNumber::FileNotFound for a missing file, another number for an unreadable one.
    SubmitterMission READMISSION();
    /// The same for those who only look: every row as it stands, no log-ins, and nothing is written.
    SubmitterMission ReadAsStored();
    /// Its contact and e-mail settings become those of the next new mission. False, after a
    /// message, when the file could not be written; the old one is untouched then.
    bool WRITEMISSION(const SubmitterMission &mission);

private:
    void ReadLogIns(SubmitterMission &mission) const;
    void FollowEngines(SubmitterMission &mission);

    CDataStore m_store;
};

/// Pages that another window gives to the submitter.
namespace SubmitterHandOver {
/// A ticked row for each of the pages and each engine of the submitter.
SubmitterPages ForAllEngines(const QStringList &pages);
/// Writes a mission that has nothing but the domain, the pages and the user's defaults, in
/// place of any other of that name. False, after a message, when it could not be written.
bool CreateMission(const QString &missionFile, const QString &domain, const SubmitterPages &pages);
} // namespace SubmitterHandOver
