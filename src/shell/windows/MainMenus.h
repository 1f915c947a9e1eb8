#pragma once

#include <QMenuBar>
#include <QPointer>

class ChildWindows;
class MainMDIForm;
class MissionCommandWindow;
class ToolWindow;

/// The one menu bar: the main window's commands, and among them those of the active mission.
class MainMenus : public QMenuBar {
    Q_OBJECT
public:
    MainMenus(MainMDIForm &frame, ChildWindows &children);

    /// Null for no window.
    void ShowCommandsOf(ToolWindow *form);
    /// Whose commands are shown; null when the active window holds no mission.
    MissionCommandWindow *Mission() const;

    QAction *mnuFileNew = nullptr;
    QAction *mnuFileOpen = nullptr;
    QAction *mnuHelpContents = nullptr;

private:
    QMenu *AddMenu(const QString &name, const QString &caption, int textNumber);
    void BuildFileMenu();
    void BuildEditMenu();
    void BuildToolsMenu();
    void BuildWindowMenu();
    void BuildHelpMenu();
    void Merge(MissionCommandWindow *mission);

    // Lists that are filled when their menu opens
    void ListRecentFiles();
    void ListUserTools();
    void ListWindows();

    MainMDIForm &m_frame;
    ChildWindows &m_children;
    QMenu *mnuFile;
    QMenu *mnuEdit;
    QMenu *mnuMission;
    QMenu *mnuTools;
    QMenu *WindowMenu;
    QMenu *HelpMenu;
    QAction *mnuCloseAll = nullptr;
    QAction *mnuScheduler = nullptr;
    QAction *m_afterMissionCommands = nullptr;
    QAction *m_afterRecentFiles = nullptr;
    QPointer<MissionCommandWindow> m_mission;
};
