#pragma once

#include "controls/MissionToolWindow.h"
#include "missions/MissionLock.h"
#include "submitter/SubmitterMissionFile.h"
#include "submitter/SubmitterRunHost.h"

#include <memory>
#include <optional>

class GuidedTab;
class QPushButton;
class SubmitterDeliveryTab;
class SubmitterKeywordsTab;
class SubmitterOptionsTab;
class SubmitterPagesTab;
struct SubmitterProblem;
class SubmitterResultsTab;
class SubmitterRun;
class SubmitterSiteTab;
class SubmitterTab;

/// The window of a submitter mission. A new one holds the user's defaults and is still hidden.
class frmSubmitter : public MissionToolWindow, private SubmitterRunHost {
    Q_OBJECT
public:
    frmSubmitter();
    ~frmSubmitter() override;

    QString FileName() const override { return m_file.FileName(); }
    /// After False the window has closed itself.
    bool OpenMission(const QString &path) override;
    /// Adds pages below the mission's domain, ticked, for every submission site. During a run
    /// they wait for its end.
    void AppendMission(const QStringList &pages);

    void mnuFileSave_Click() override;
    void mnuFileSaveAs_Click() override;
    void mnuFileDelete_Click() override;
    void mnuMissionStart_Click() override;
    void mnuMissionStop_Click() override;
    void mnuMissionViewResults_Click() override;

private:
    enum class State {
        Idle,
        Busy, ///< a tab fetches a page or sends a mail
        Running,
        RunningWithoutStop,
    };

    // The tabs: frmSubmitter.cpp

    void BuildTabs();
    QLayout *BuildButtons();
    void ConnectTabs();
    void SETDATATOCONTROLS();
    void GetDataFromControls();
    /// The mission as the tabs show it.
    SubmitterMission Shown() const;
    void SetModified() { m_modified = true; }
    void SetState(State state);

    void oTab_TabChanged();
    /// Tidies the domain box, and lets everything follow that depends on the domain.
    void TakeDomain();
    void ShowDomain();
    void PopulateGuidedUrlList();
    void cboDomain_LostFocus();
    /// To the next page (1) or the one before (-1), be it a tab or a tab within a tab.
    void Step(int direction);

    // The file: frmSubmitterFile.cpp

    bool ReadMission(const QString &path);
    bool StartUnattended();
    void UpdateWindowCaption();
    bool HasUnsavedChanges();
    bool WRITEMISSION(bool quiet);
    QString AskForFileName();
    bool Form_QueryUnload() override;
    void Form_Unload() override;

    // The run: frmSubmitterRun.cpp

    SubmitterMission &Mission() override { return m_mission; }
    SubmitterPages Rows() const override;
    bool IsOtherMissionRunning() override;
    bool ValidateAndSave(QString &why) override;
    void RowChanged(int row, const SubmitterPage &page) override;
    void RunChangedMission() override;
    void SaveMission(bool quiet) override;
    void SETSTATE(bool running, bool enableStop) override;
    void GoTo(Place place) override;
    void SendEmail() override;
    void AbortEmail() override;
    void uploadReports() override;
    void CloseWindow() override;
    bool validateFields(QString &why);
    std::optional<SubmitterProblem> FirstProblem();
    std::optional<SubmitterProblem> CheckSiteTexts(const SubmitterPages &rows);
    void RunFinished();

    SubmitterMission m_mission = SubmitterMission::WithUserDefaults();
    SubmitterMissionFile m_file;
    MissionLock m_lock;
    std::unique_ptr<SubmitterRun> m_run;
    State m_state = State::Idle;
    bool m_modified = false;
    bool m_closeAfterRun = false;
    bool m_closeWithoutAsking = false;
    QStringList m_pagesAfterRun;

    TabControl *oTab;
    SubmitterSiteTab *m_site;
    SubmitterPagesTab *m_pages;
    GuidedTab *m_guided;
    SubmitterKeywordsTab *m_keywords = nullptr; ///< null while no engine wants keywords
    SubmitterOptionsTab *m_options;
    SubmitterDeliveryTab *m_delivery;
    SubmitterResultsTab *m_results;
    QList<SubmitterTab *> m_tabs;
    QList<QWidget *> m_steps; ///< the pages through which Next leads

    QPushButton *cmdBack;
    QPushButton *cmdNext;
    QPushButton *cmdStart;
    QPushButton *cmdClose;
};
