#pragma once

#include <QStringList>

#include <utility>

class QWidget;

enum class MissionType {
    Any = -1, ///< the user chooses
    KeywordService = 0,
    Ranking = 1,
    PageBuilder = 2,
    Critic = 3,
    UploadManager = 4,
    Submitter = 5,
    LogAnalysis = 6,
    Scheduler = 7,
    MetaTagTool = 8,
    LinkTool = 9,
    PageCodeTool = 10,
    TagEditor = 11,
    DuplicateFinder = 12,
    MissingFinder = 13,
    MissionManager = 14,
};

/// What child windows and dialogs ask of the main window, which lies above them.
class MainFormHost {
public:
    virtual ~MainFormHost() = default;

    /// Takes a new child window into the frame; called at the end of its building.
    virtual void InitChildForm(QWidget *form) = 0;
    /// The child window closes.
    virtual void FinalizeChildForm(QWidget *form) = 0;
    /// What a child window allows has changed: menus, toolbar and sidebar follow.
    virtual void UpdateCommands() = 0;

    /// Begins a mission as the user's New command does. Its window, unless a wizard came first.
    virtual QWidget *NewMission(MissionType type) = 0;
    /// The window that shows the mission, a new one unless it is open already. Null, after
    /// telling the user, when it cannot be opened.
    virtual QWidget *OpenFile(const QString &path, bool runMission, bool viewResults) = 0;
    /// Hands the web pages of an upload queue to a submitter mission that the user chooses.
    virtual void AddPagesToSubmitter(const QString &domain, const QStringList &queue, QWidget *owner) = 0;

    /// The chosen file, empty when the user cancels. The filter is made of pairs of a
    /// description and a pattern, all separated by "|".
    virtual QString GetOpenFilename(const QString &folder, const QString &extension, const QString &filter,
                                    const QString &title) = 0;
    /// Shows a web page or a local file in the user's browser.
    virtual bool OpenURL(const QString &address, bool openNew) = 0;
    /// Shows a page that the mission of a window has written.
    virtual bool OpenMissionResultsFile(const QString &path, QWidget *form) = 0;

    virtual void InitToolbar(bool visible) = 0;
    virtual void ShowListMenuBar(bool visible) = 0;
    /// The hosted tools learn the editor and the page extensions anew.
    virtual void ApplyToolSettings() = 0;

    /// Throws while there is none.
    static MainFormHost &Current();
    /// Returns the one before.
    static MainFormHost *SetCurrent(MainFormHost *host) { return std::exchange(s_current, host); }

private:
    static inline MainFormHost *s_current = nullptr;
};
