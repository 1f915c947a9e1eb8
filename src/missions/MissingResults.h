#pragma once

#include <QString>

class KeyedDataFile;

namespace MissionModule {
/// The results folder of a ranking mission that has run, where that folder is gone: deleted, or on a drive
/// that is not mounted, of which an empty folder may be left. Empty otherwise.
QString MissingResultsFolder(const KeyedDataFile &mission);
} // namespace MissionModule
