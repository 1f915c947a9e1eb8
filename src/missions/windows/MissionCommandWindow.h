#pragma once

#include "controls/ToolWindow.h"

class QAction;

/// A window with a mission, as the main window knows it: by the commands that it shows in its
/// menus and on its toolbar while this one is active.
class MissionCommandWindow : public ToolWindow {
    Q_OBJECT
public:
    /// Reads the file into this new window and shows it; the mission whose turn it is in an
    /// unattended run is started too. After false the window has told why and closed itself.
    virtual bool OpenMission(const QString &path) = 0;
    virtual bool IsIdle() const = 0;

    QAction *const mnuFileSave;
    QAction *const mnuFileSaveAs;
    QAction *const mnuFileClose;
    QAction *const mnuFileDelete;
    QAction *const mnuMissionStart;
    QAction *const mnuMissionPause; ///< hidden; a window that can pause shows it
    QAction *const mnuMissionStop;
    QAction *const mnuMissionViewResults;

protected:
    explicit MissionCommandWindow(Size size);

    /// Shows the window; in an unattended run whoever works at the computer keeps the keyboard.
    void Present();
    /// Whether it is this mission's turn in an unattended run.
    static bool IsScheduled(const QString &path);
    /// It may have asked the user something, and goes on after the answer.
    bool IsCommandUnderWay() const { return m_commandUnderWay; }

    virtual void mnuFileSave_Click() = 0;
    virtual void mnuFileSaveAs_Click() = 0;
    virtual void mnuFileDelete_Click() = 0;
    virtual void mnuMissionStart_Click() = 0;
    virtual void mnuMissionPause_Click() { }
    virtual void mnuMissionStop_Click() { }
    virtual void mnuMissionViewResults_Click() = 0;

private:
    template <class Handler>
    QAction *AddCommand(const QString &name, const QString &caption, int textNumber, Handler handler);

    bool m_commandUnderWay = false;
};

namespace modRankora {
/// Whether a mission window is at work; with `showMessage` the user is told so.
bool IsMissionRunning(bool showMessage);
} // namespace modRankora
