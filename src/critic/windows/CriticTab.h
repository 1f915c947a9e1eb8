#pragma once

#include "critic/CriticMission.h"
#include "missions/windows/MissionPage.h"

/// A page of the critic's window.
using CriticTab = MissionPage<CriticMission>;
