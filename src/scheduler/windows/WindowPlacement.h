#pragma once

class QWidget;

/// The place of the scheduler's window, kept with its events.
namespace WindowPlacement {
/// What would not fit the screen is passed over.
void RestoreWindowPlacement(QWidget &window);
void SaveWindowPlacement(const QWidget &window);
} // namespace WindowPlacement
