#pragma once

#include <functional>

class QWidget;

/// Tells whether the dialog, or the main window's child, around the widget has been closed
/// meanwhile: whatever it waits for then ends. No widget is never closed.
std::function<bool()> ClosedWindow(QWidget *inside);
