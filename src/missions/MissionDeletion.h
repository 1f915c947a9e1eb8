#pragma once

#include <QString>

#include <functional>

namespace MissionModule {
// A copy made by Save As shares the results of its original, so they go only with the last of them.

/// The first other mission of the file's kind and folder that passes the test; empty without one.
QString FindOtherMission(const QString &file, const std::function<bool(const QString &)> &test);
/// The same for a ranking mission whose results lie in or below the folder.
QString OtherMissionOfResults(const QString &file, const QString &resultsFolder);
void TellResultsAreKept(const QString &otherMission);

/// Deletes a mission's results folder and then the mission itself, each after a question; a
/// mission that the page critic made goes without. `closeWindow` also takes the file off the
/// recently-used list.
void DELETEMISSIONDIRECTORY(int missionIndex, const std::function<void()> &closeWindow);
} // namespace MissionModule
