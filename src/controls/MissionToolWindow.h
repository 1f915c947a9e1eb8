#pragma once

#include "controls/ToolWindow.h"

class QAction;

/// A window that holds one mission. While it is active, the main window shows its commands in
/// the menus and on the toolbar; the window only says which of them are enabled and visible.
class MissionToolWindow : public ToolWindow {
    Q_OBJECT
public:
    /// Reads the file into this new window and shows it; in an unattended run it starts the
    /// mission too. False, after telling why, when the window is of no use.
    virtual bool OpenMission(const QString &path) = 0;

    virtual void mnuFileSave_Click() = 0;
    virtual void mnuFileSaveAs_Click() = 0;
    virtual void mnuFileDelete_Click() = 0;
    virtual void mnuMissionStart_Click() = 0;
    virtual void mnuMissionPause_Click() { }
    virtual void mnuMissionStop_Click() { }
    virtual void mnuMissionViewResults_Click() = 0;

    QAction *const mnuFileSave;
    QAction *const mnuFileSaveAs;
    QAction *const mnuFileClose;
    QAction *const mnuFileDelete;
    QAction *const mnuMissionStart; ///< while it is disabled, no other mission starts
    QAction *const mnuMissionPause;
    QAction *const mnuMissionStop;
    QAction *const mnuMissionViewResults;

protected:
    explicit MissionToolWindow(Size size);

    struct SaveQuestion {
        QString Text;
        QString Title;
        QString Section; ///< of the settings, where "always save" is kept
        QString AlwaysText; ///< offered for a mission that has a file
    };
    enum class SaveAnswer { Save, Discard, StayOpen };
    /// What to do with a changed mission whose window closes.
    SaveAnswer AskToSave(const SaveQuestion &question) const;

private:
    template <class Handler>
    QAction *AddCommand(const QString &name, const QString &caption, int textNumber, Handler handler);
};
