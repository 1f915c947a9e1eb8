#pragma once

#include <functional>

class QAbstractButton;
class QWidget;

/// The program's help. Its main window says how a topic is shown.
namespace HelpTopics {
void Show(int topic);

// For dialogs and other windows of their own. In the main window F1 goes to ToolWindow::ShowHelp.
/// Makes it the Help button, which F1 presses too.
void Offer(QAbstractButton *button, const std::function<int()> &topic);
void Offer(QAbstractButton *button, int topic);
/// Where there is no such button.
void ShowOnF1(QWidget *window, int topic);

using Viewer = std::function<void(int topic)>;
void SetViewer(const Viewer &viewer);
} // namespace HelpTopics
