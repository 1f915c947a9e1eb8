#pragma once

#include <QWidget>

class QCheckBox;
class QLineEdit;
class QPushButton;
class QVBoxLayout;
class SettingControls;

/// Folders and programs.
class DirectoryPathsTab : public QWidget {
    Q_OBJECT
public:
    explicit DirectoryPathsTab(SettingControls &controls);

    bool IsBrowserValid() const;
    void RefuseBrowser();
    void ShowEditor();
    /// Tells the user when the program stays with its former editor.
    void StoreEditor() const;

private:
    enum class Chooser { Folder, Program };
    /// Answers its Select button.
    QPushButton *AddPath(QVBoxLayout *layout, const QString &caption, QLineEdit *box, int selectIndex,
                         Chooser chooser, const QString &title);
    void AddMissionFolder(QVBoxLayout *layout, SettingControls &controls);
    void BrowseForProgramPath(QLineEdit *box, const QString &title);

    QLineEdit *TextBrowserPath;
    QLineEdit *TextEditorPath;
};

/// The main window, updates, web pages and the start.
class OtherSettingsTab : public QWidget {
    Q_OBJECT
public:
    explicit OtherSettingsTab(SettingControls &controls);
};

/// What missions start from.
class MissionSettingsTab : public QWidget {
    Q_OBJECT
public:
    explicit MissionSettingsTab(SettingControls &controls);

    bool RestoreAutoSave() const;

private:
    QLayout *BuildDelays(SettingControls &controls, QCheckBox *slowSearch);

    QCheckBox *chkRestoreAutoSave;
};
