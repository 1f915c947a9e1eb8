#pragma once

#include "backup/BackupSettings.h"
#include "controls/ToolWindow.h"

class MultiList;
class QCheckBox;
class QLineEdit;
class QStackedWidget;
class TreeList;

/// The backup window. It keeps its choices from one use to the next.
class frmBackup : public ToolWindow {
    Q_OBJECT
public:
    /// Brings the one window to the front.
    static void Show();

    bool ShowHelp() override;

private:
    frmBackup();
    QLayout *BuildDestination();
    QLayout *BuildSelection();
    QWidget *BuildMissionOptions();
    QLayout *BuildButtons();

    void Load(const BackupSettings &settings);
    BackupSettings Shown() const;
    void AddFolder(const BackupSettings::Folder &folder);
    void TreeList1_Checked(int item);
    void cmdBackup_Click();
    void EnableControls(bool enable);

    bool Form_QueryUnload() override { return !AllFunctionsDisabled(); }
    void Form_Unload() override { Shown().Store(); }

    QLineEdit *txtBackupDrive;
    TreeList *TreeList1;
    QStackedWidget *fraOptions;
    MultiList *lstFolders;
    QCheckBox *chkZipMissions;
    QCheckBox *chkZipHistoryFiles;
    QCheckBox *chkRemind;
};
