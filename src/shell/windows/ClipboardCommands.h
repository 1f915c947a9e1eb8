#pragma once

class QMenu;
class QWidget;

/// Cut, Copy and Paste for whichever text box of the window has the focus.
void AddClipboardCommands(QMenu *menu, QWidget *window);
