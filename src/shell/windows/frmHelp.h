#pragma once

#include "controls/ToolWindow.h"

class HelpBrowser;

/// The window of the help and of the Quick Start Guide.
class frmHelp : public ToolWindow {
    Q_OBJECT
public:
    /// Brings the help to the front. Over a dialog, which keeps the user from the main window,
    /// it has a window of its own that goes with the dialog.
    static HelpBrowser &Show();

private:
    frmHelp();

    HelpBrowser *m_browser;
};
