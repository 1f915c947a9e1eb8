#pragma once

#include <QStringList>

struct DeliveryOptions;
struct MissionDataType;

/// What a mission does beyond its run, a line for each thing. Missions are exchanged, so the user allows it
/// once for a mission that this installation has not saved.
namespace MissionReach {
QStringList OfRanking(const MissionDataType &mission);
QStringList Of(const DeliveryOptions &options);
/// False when the user wants only the run. `isOurs` stays true from the first yes on.
bool IsAllowed(const QStringList &reach, bool &isOurs);
} // namespace MissionReach
