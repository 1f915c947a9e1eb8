#pragma once

struct MissionDataType;

/// Each run has a day of its own, without a clock that can be set: if the mission has run today,
/// its dates, history and archives move one day into the past. The caller saves the mission.
/// Returns how many days the history holds.
int MakeRoomForToday(MissionDataType &mission);
