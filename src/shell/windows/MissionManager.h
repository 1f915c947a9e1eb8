#pragma once

#include "core/windows/MainFormHost.h"

class frmMissionManager;

/// The main window's one mission manager.
namespace MissionManager {
/// Shown or hidden; null before its first use.
frmMissionManager *Loaded();
frmMissionManager *ShowMissionList(MissionType type);
} // namespace MissionManager
