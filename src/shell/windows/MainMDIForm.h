#pragma once

#include "core/MainWindowHost.h"
#include "core/windows/MainFormHost.h"

#include <QMainWindow>

class ChildWindows;
class ListMenuBar;
class MainMenus;
class MissionCommandWindow;
class ProductUpdates;
class StatusBar;
class ToolWindow;
class Toolbar;
enum class ChooserMode;

/// The main window: the frame of all tool windows, and what they and the rooms below ask of it.
class MainMDIForm : public QMainWindow, public MainFormHost, public MainWindowHost {
    Q_OBJECT
public:
    MainMDIForm();
    ~MainMDIForm() override;

    /// Shows the window as the settings say; the program's state is loaded by then.
    void MDIForm_Load();
    /// Works through the missions of START. With CLOSE it does not return.
    void RunMissionList();
    /// Null when no child window is shown.
    ToolWindow *ActiveForm() const;

    // Missions

    QWidget *NewMission(MissionType type) override;
    QWidget *OpenFile(const QString &path, bool runMission, bool viewResults) override;
    /// What is left empty is as for missions.
    QString GetOpenFilename(const QString &folder, const QString &extension, const QString &filter,
                            const QString &title) override;

    /// Asks about unsaved missions. False when the user wants to go on; a run asks nothing.
    bool MissionsMayClose();

    /// The one that is open already, else a new one.
    QWidget *ShowChooser(ChooserMode mode);

    // Commands of the menus and the sidebar

    void mnuFileNew_Click();
    void mnuFileOpen_Click();
    void mnuFileMRUList_Click(const QString &path);
    void mnuSelectEngines_Click();
    void mnuEditSettings_Click();
    void mnuEditConnection_Click();
    void mnuEditWordTracker_Click();
    void mnuEditLoglumen_Click();
    void mnuEditGoogleAPI_Click();
    void AddUserTool();
    void ShowHelpIndex();
    void ShowWebsite(const QString &address);
    void ShowStartPage();
    void ShowAboutForm(bool titleBox);

    // Upkeep

    void GetUpdates(bool bConnect, bool bVerbose, bool bGetBulletin) override;
    void ShowUpdateLog();
    void mnuFileMigrate_Click();
    /// At the start after which an earlier installation's settings were copied: its missions and events.
    void FinishUpgrade();
    /// At a start with a user: updates, and the reminder to back up.
    void OfferUpkeep();

protected:
    void changeEvent(QEvent *event) override;
    /// Ends the program, unless a child window stays.
    void closeEvent(QCloseEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void InitChildForm(QWidget *form) override;
    void FinalizeChildForm(QWidget *form) override;
    void UpdateCommands() override;
    bool OpenURL(const QString &address, bool openNew) override;
    bool OpenMissionResultsFile(const QString &path, QWidget *form) override;
    void AddPagesToSubmitter(const QString &domain, const QStringList &queue, QWidget *owner) override;
    void InitToolbar(bool visible) override;
    void ShowListMenuBar(bool visible) override;
    void ApplyToolSettings() override;

    void ShowStatus(const QString &text) override;
    void ShowGauge(double value, double maximum) override;
    void ClearStatus() override;
    bool IsMinimized() const override { return isMinimized(); }
    void SetCaption(const QString &text) override { setWindowTitle(text); }
    bool InsureConnection(bool quiet) override;
    void LogUpdateEvent(const QString &text) override;
    void PlaceWindow(int left, int top, int width, int height, bool maximized) override;
    void SavePlacement() override;
    void CloseAllWindows(bool withoutAsking) override;

    MissionCommandWindow *WindowOf(const QString &path) const;
    void OpenListEntry(const QString &path);

    ChildWindows *m_children;
    MainMenus *m_menus;
    Toolbar *m_toolbar;
    ListMenuBar *m_sidebar;
    StatusBar *StatusBar1;
    ProductUpdates *m_updates;
    const ToolWindow *m_lastInFront = nullptr; ///< to compare with only: it may be gone
};
