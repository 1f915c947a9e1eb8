#pragma once

#include <QWidget>
#include <QtPlugin>

// All that a separately installed tool and this program know of each other. A tool is a Qt plugin
// in the program folder whose root object is its application object. It needs this header and
// nothing to link. Sizes are in twips.

/// The main window, for a tool's application object.
class ICtlEvents {
public:
    virtual ~ICtlEvents() = default;
    virtual void SetStatus(const QString &text, double gaugeValue, double gaugeMaximum) = 0;
    /// A tool's help is a folder of pages named by their topic numbers; topic 0 is its contents.
    virtual void ShowHelpIDFromFile(int topic, const QString &helpFile) = 0;
    virtual void OpenURL(const QString &address) = 0;
};

class ToolApp {
public:
    virtual ~ToolApp() = default;
    /// Its fraction, times 10000, is the revision of this program that the tool was built for.
    virtual double Version() const = 0;
    virtual void SetCallBack(ICtlEvents &mainWindow) = 0;
};

/// What the controls for a mission have in common.
class MissionControl : public QWidget {
public:
    class Events {
    public:
        virtual ~Events() = default;
        virtual void CloseClick() = 0;
        virtual void AddFileToMRU(const QString &sFileName) = 0;
        virtual void SetCaption(const QString &sCaption) = 0;
        /// For a start from inside the control.
        virtual void BeforeMissionStart(bool &Cancel) = 0;
    };

    /// Empty while the mission has never been saved.
    virtual QString FileName() const = 0;
    virtual void SaveMission() = 0;
    virtual void SaveMissionAs() = 0;
    virtual void StartMission() = 0;
    virtual void StopMission() = 0;
    virtual void ViewResults() = 0;
    virtual void QueryUnload(bool &Cancel) = 0;
};

// The meta-tag tool, plugin KVTsCtl

class TagsmithCtl : public MissionControl {
public:
    class Events : public virtual MissionControl::Events {
    public:
        virtual void SetState(bool bRunning) = 0;
        virtual void SetModified(bool bModified) = 0;
        virtual void ShowHelpID(int nId) = 0;
        virtual void ShowHelpContents() = 0;
    };

    virtual void NewMission() = 0;
    virtual bool OpenMission(const QString &path) = 0;
    virtual void SetModified(bool Modified) = 0;
    /// Opens one web page for its meta tags.
    virtual bool ShowFromDuplicateFinder(const QString &File, int DisplayTab) = 0;
    virtual QString PageFile() const = 0;
    virtual bool PageUnchanged() const = 0;
    virtual int MinWidth() const = 0;
    virtual int MinHeight() const = 0;
};

class TSDuplicateTagFinderCtl : public QWidget {
public:
    class Events {
    public:
        virtual ~Events() = default;
        virtual void EditFile(const QString &File, int DisplayTab) = 0;
        virtual void CloseClick() = 0;
        virtual void ShowHelpID(int nId) = 0;
        virtual void ShowHelpContents() = 0;
    };

    /// 0 finds duplicate tags, any other value missing ones.
    virtual int MissionType() const = 0;
    virtual void SetMissionType(int type) = 0;
    virtual void DataChanged(const QString &File) = 0;
    virtual void QueryUnload(bool &Cancel) = 0;
    virtual int MinWidth() const = 0;
    virtual int MinHeight() const = 0;
};

/// Like the other two, it makes controls for their windows to own, and they raise no event before
/// that call has returned.
class TagsmithApp : public ToolApp {
public:
    virtual bool IsSetUp() const = 0;
    /// Of the editor for web pages.
    virtual void SetProgramPath(const QString &path) = 0;
    virtual void SetPageExtensions(const QString &patterns) = 0;
    virtual TagsmithCtl *MakeControl(TagsmithCtl::Events &window) = 0;
    virtual TSDuplicateTagFinderCtl *MakeFinder(TSDuplicateTagFinderCtl::Events &window) = 0;
};
Q_DECLARE_INTERFACE(TagsmithApp, "KVTagsmith3.TagsmithApp")

// The page-code tool, plugin KVCwCtl

class MissionUI : public MissionControl {
public:
    class Events : public virtual MissionControl::Events {
    public:
        virtual void ShowStatus(const QString &text, double gaugeMaximum, bool keepGauge) = 0;
        virtual void StateChanged() = 0;
        virtual void ShowHelpID(int nId) = 0;
        virtual void ShowHelpContents() = 0;
    };

    virtual void InitControl() = 0;
    virtual void NewMission() = 0;
    virtual bool OpenMissionFile(const QString &path) = 0;
    virtual bool IsRunning() const = 0;
    virtual bool CanViewResults() const = 0;
};

class CloakwellApp : public ToolApp {
public:
    virtual MissionUI *MakeControl(MissionUI::Events &window) = 0;
};
Q_DECLARE_INTERFACE(CloakwellApp, "KVCloakwell3.CloakwellApp")

// The link tool, plugin KVTkCtl

class TethermarkCtl : public MissionControl {
public:
    class Events : public virtual MissionControl::Events {
    public:
        virtual void SetState(bool running) = 0;
        virtual void SetStatus(const QString &text, double gaugeValue, double gaugeMaximum) = 0;
        virtual void SetModified(bool modified) = 0;
        virtual void StopDisabled() = 0;
        virtual void Resumed(bool Finishing) = 0;
        virtual void Paused() = 0;
        virtual void Stopping() = 0;
        virtual void MissionComplete() = 0;
        virtual void ShowResultsPage(const QString &address) = 0;
    };

    virtual bool OpenMissionFile(const QString &path) = 0;
    virtual void RunMission() = 0;
    virtual void CheckWebPage(const QString &path) = 0;
    /// Lets a paused mission go on, too.
    virtual void PauseMission() = 0;
    virtual void SetModified(bool Modified) = 0;
    virtual int MinWidth() const = 0;
    virtual int MinHeight() const = 0;
};

class TethermarkApp : public ToolApp {
public:
    virtual void SetEditorPath(const QString &path) = 0;
    virtual void SetPageExtensions(const QString &extensions) = 0;
    virtual void ShowConnectionSettings() = 0;
    virtual TethermarkCtl *MakeControl(TethermarkCtl::Events &window) = 0;
};
Q_DECLARE_INTERFACE(TethermarkApp, "KVTethermark3.TethermarkApp")
