#pragma once

#include <functional>

namespace MissionModule {
/// Deletes a mission's results folder and then the mission itself, each after a question; a
/// mission that the page critic made goes without. `closeWindow` also takes the file off the
/// recently-used list.
void DELETEMISSIONDIRECTORY(int missionIndex, const std::function<void()> &closeWindow);
} // namespace MissionModule
