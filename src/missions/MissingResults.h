#pragma once

#include <QString>

class KeyedDataFile;

namespace MissionModule {
/// The results folder of a ranking mission that has run there, where that folder is gone: deleted, renamed,
/// or on a drive that is not mounted, of which an empty folder may be left. Empty otherwise.
QString MissingResultsFolder(const KeyedDataFile &mission);
QString MissingResultsFolder(const QString &folder, const QString &lastResultsPath);
} // namespace MissionModule
