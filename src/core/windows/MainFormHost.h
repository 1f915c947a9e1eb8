#pragma once

#include <QStringList>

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

/// What child windows and dialogs ask of the main window, which lies above them. A program
/// without one uses this base, which does nothing.
class MainFormHost {
public:
    virtual ~MainFormHost() = default;

    /// Takes a new child window into the frame; called at the end of its building.
    virtual void InitChildForm(QWidget * /*form*/) { }
    /// The child window closes.
    virtual void FinalizeChildForm(QWidget * /*form*/) { }
    /// What a child window allows has changed: menus, toolbar and sidebar follow.
    virtual void UpdateCommands() { }

    /// Begins a mission as the user's New command does. Its window, unless a wizard came first.
    virtual QWidget *NewMission(MissionType /*type*/) { return nullptr; }
    /// The window that shows the mission, a new one unless it is open already. Null, after
    /// telling the user, when it cannot be opened.
    virtual QWidget *OpenFile(const QString & /*path*/, bool /*runMission*/, bool /*viewResults*/)
    {
        return nullptr;
    }
    /// Hands the web pages of an upload queue to a submitter mission that the user chooses.
    virtual void AddPagesToSubmitter(const QString & /*domain*/, const QStringList & /*queue*/,
                                     QWidget * /*owner*/)
    {
    }

    /// The chosen file, empty when the user cancels. The filter is made of pairs of a
    /// description and a pattern, all separated by "|".
    virtual QString GetOpenFilename(const QString & /*folder*/, const QString & /*extension*/,
                                    const QString & /*filter*/, const QString & /*title*/)
    {
        return {};
    }
    /// Shows a web page or a local file in the user's browser.
    virtual bool OpenURL(const QString & /*address*/, bool /*openNew*/) { return false; }
    /// Shows a page that the mission of a window has written.
    virtual bool OpenMissionResultsFile(const QString & /*path*/, QWidget * /*form*/) { return false; }

    virtual void InitToolbar(bool /*visible*/) { }
    virtual void ShowListMenuBar(bool /*visible*/) { }
    /// The hosted tools learn the editor and the page extensions anew.
    virtual void ApplyToolSettings() { }

    static MainFormHost &Current();
    /// Null brings the base back.
    static void SetCurrent(MainFormHost *host);
};
