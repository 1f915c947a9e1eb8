#pragma once

class CDataStore;
class KeyedDataFile;

/// By which an installation knows the missions that it has saved. The seal holds only with the settings by
/// which they send or write something: one that a stranger has changed is a stranger's.
namespace MissionSeal {
// A ranking mission's file
bool IsOn(const KeyedDataFile &mission);
void Set(KeyedDataFile &mission);
// A submitter mission's
bool IsOn(const CDataStore &mission);
void Set(CDataStore &mission);
} // namespace MissionSeal
