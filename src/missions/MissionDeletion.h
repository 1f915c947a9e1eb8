#pragma once

#include <QStringList>

#include <functional>

struct MissionDataType;

namespace MissionModule {
// A copy of a mission's file has its original's number, and with it the results: they go only with the
// last of them.

/// Where these missions lie, new ones are saved, and those that are scheduled lie.
QStringList MissionFolders(QStringList missions);
/// The first other mission of the file's kind that passes the test; empty without one. Looks beside the
/// file, among the missions, and where those lie that were used last or are scheduled.
QString FindOtherMission(const QString &file, const std::function<bool(const QString &)> &test);
/// The same for a ranking mission with the results of this one.
QString OtherMissionOfResults(const QString &file, const MissionDataType &mission);
void TellResultsAreKept(const QString &otherMission);

/// Deletes a mission's results and then the mission itself, each after a question; a
/// mission that the page critic made goes without. `closeWindow` also takes the file off the
/// recently-used list.
void DELETEMISSIONDIRECTORY(int missionIndex, const std::function<void()> &closeWindow);
} // namespace MissionModule
