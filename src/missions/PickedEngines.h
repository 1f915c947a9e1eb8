#pragma once

#include "missions/MissionDataType.h"

/// Changes to the engines that a mission searches.
namespace MissionModule {
/// Makes these the mission's engines. One that it had already keeps what the last run left.
void PickEngines(MissionDataType &mission, const QStringList &engines);

/// The engines that take the place of a retired one, the best first.
QStringList SuccessorsOf(const QString &engine);
/// Puts successors in the place of retired engines and drops engines listed twice. The name
/// under which an engine was picked stays in OldEngineName.
void ReplaceRetiredEngines(MissionDataType &mission);

/// PickEngines for a mission file. False when it is in use, or cannot be read or written.
bool PickEnginesInFile(const QString &filename, const QStringList &engines);
} // namespace MissionModule
