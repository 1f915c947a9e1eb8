#pragma once

#include <QString>

#include <functional>

/// The missions that the command line names with START, one after the other.
namespace MissionList {

/// Opens and starts a mission. It empties its entry of UnattendedMissions when it is done
/// or has failed.
using Opener = std::function<void(const QString &missionFile)>;
/// Returns when the list is done or the user stopped it; events run meanwhile.
void Run(const Opener &open);

/// Opens missions without windows.
void RunWithoutWindows();
} // namespace MissionList
