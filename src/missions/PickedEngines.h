#pragma once

#include "missions/MissionDataType.h"

/// The engines of a mission when definitions have replaced some of them.
namespace MissionModule {
/// Puts successors in the place of retired engines and drops engines listed twice. The name
/// under which an engine was picked stays in OldEngineName.
void ReplaceRetiredEngines(MissionDataType &mission);
} // namespace MissionModule
