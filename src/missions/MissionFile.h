#pragma once

#include "missions/MissionDataType.h"

class KeyedDataFile;

/// Ranking missions on disk (.mis).
namespace MissionModule {

/// Copies a mission file of any kind, when there is one, to a .BAK file beside it.
void KeepBackup(const QString &filename);
/// Keeps the former file as .BAK. False, after a message, when the file could not be
/// written; the old one is untouched then.
bool WRITEMISSIONTOFILE(const MissionDataType &mission, const QString &filename);
/// False when the file is missing, after a message, or unreadable.
bool READMISSIONFROMFILE(MissionDataType &mission, const QString &filename);

/// What a file without any key gives.
MissionDataType EmptyMissionRecord();
/// Without reading the rest.
int MissionIDOf(const KeyedDataFile &missionFile);
} // namespace MissionModule
