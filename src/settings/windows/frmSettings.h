#pragma once

#include "controls/ToolWindow.h"
#include "settings/windows/SettingControls.h"

class DirectoryPathsTab;
class GoogleWebAPITab;
class LoglumenTab;
class MissionSettingsTab;
class TabControl;
class WordTrackerTab;

/// The program's settings. Only OK stores them.
class frmSettings : public ToolWindow {
    Q_OBJECT
public:
    frmSettings();

    bool ShowHelp() override;

signals:
    /// For whoever can ask the service whether it is valid.
    void KeywordAccountStored();

protected:
    /// Enter, as in a dialog.
    void keyPressEvent(QKeyEvent *event) override;

private:
    void Form_Load();
    void cmdOK_Click();

    void BuildTabs();
    void Store();

    // What only technical support tells of
    void AddSupportKeys();
    void DeleteCustomEngine();
    void AddCustomEngine();
    void EnterVersionFileAddress();

    SettingControls m_controls;
    TabControl *m_tabs;
    DirectoryPathsTab *m_paths;
    MissionSettingsTab *m_missions;
    GoogleWebAPITab *m_google;
    WordTrackerTab *m_wordTracker;
    LoglumenTab *m_loglumen;
};
