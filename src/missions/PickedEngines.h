#pragma once

#include "missions/MissionDataType.h"

/// Changes to the engines that a mission searches.
namespace MissionModule {
/// Puts successors in the place of retired engines and drops engines listed twice. The name
/// under which an engine was picked stays in OldEngineName.
void ReplaceRetiredEngines(MissionDataType &mission);

/// Makes these the engines of a mission file. One that it had already keeps what the last run
/// left. False when the file is in use, or cannot be read or written.
bool PickEnginesInFile(const QString &filename, const QStringList &engines);
} // namespace MissionModule
