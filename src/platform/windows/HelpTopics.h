#pragma once

#include <functional>

/// The program's help. Its main window says how a topic is shown.
namespace HelpTopics {
void Show(int topic);

using Viewer = std::function<void(int topic)>;
void SetViewer(const Viewer &viewer);
} // namespace HelpTopics
