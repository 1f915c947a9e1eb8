#pragma once

#include "analysis/CAnalyzerInfo.h"
#include "analysis/ModAnalyzer.h"
#include "critic/windows/CriticTab.h"
#include "missions/windows/MissionToolWindow.h"

class AnalysisSettingsTab;
class AreasTab;
class ComparisonsTab;
class CriticEngineTab;
class CriticKeywordsTab;
class PageEditorTab;
class PageSetupTab;

/// The page critic: analyses one page for a keyword and an engine, and tells what to change.
/// A new window holds a new mission and is still hidden.
class frmAnalyzer : public MissionToolWindow, private TopPagesVerifier {
    Q_OBJECT
public:
    frmAnalyzer();

    /// Runs another tool's mission at once: in an idle window that has the same page, else in a new one.
    static void Analyze(const CriticMission &request);
    /// An address or a file.
    void SetPage(const QString &page);

    bool DataChanged() const override { return MissionChanged; }

private:
    // Tabs (frmAnalyzer.cpp)
    void BuildTabs();
    void ConnectTabs();
    void ShowMission(CriticMission mission);
    /// As the controls hold it now.
    CriticMission Mission() const;
    void oAnalyzerTab_TabChanged();
    void EngineChosen(const QString &engine);
    void Advise(void (*advice)(CriticMission &));
    void keyPressEvent(QKeyEvent *event) override;
    void showEvent(QShowEvent *event) override;

    // The file (frmAnalyzerFile.cpp)
    bool ReadMission(const QString &path) override;
    bool WriteMission(const QString &path) override;
    CmDialog::Request SaveAsRequest() override;
    void mnuFileSave_Click() override;
    void mnuFileDelete_Click() override;
    bool Form_QueryUnload() override;
    void Form_Unload() override;

    // The run (frmAnalyzerRun.cpp)
    void mnuMissionStart_Click() override { cmdOK_Click(true); }
    /// False when the mission was refused.
    bool cmdOK_Click(bool offerToSave);
    bool CheckInputs();
    void Dispatch(bool justSearched);
    bool StartTopPagesMission();
    void ComeToFront();
    void ReturnAfterMission(bool searched);
    void RunAnalysis();
    void KeepResults() const;
    void VerifyPages(CCriticComparisonPages &pages, const QString &keywords) override;
    void ShowOutcome(const CAnalyzerInfo &info);
    void ShowDownloadError(const QString &page, const QString &problem);
    void EndRun();
    void RunForAllEngines();
    void CheckNextEngine();
    void mnuMissionStop_Click() override;
    void UpdateState() override;
    bool HasResults() const override;
    void mnuMissionViewResults_Click() override;

    CriticMission m_mission; ///< as opened or saved last, with what runs have left since
    bool MissionChanged = false;
    bool FormReady = false; ///< it has been shown
    bool CloseAfterRun = false;
    bool m_stopRequested = false;
    AnalysisRun m_analysis;
    QStringList m_enginesToCheck;

    QList<CriticTab *> m_tabs;
    PageSetupTab *m_page = nullptr;
    CriticKeywordsTab *m_keywords = nullptr;
    CriticEngineTab *m_engine = nullptr;
    ComparisonsTab *m_comparisons = nullptr;
    AnalysisSettingsTab *m_settings = nullptr;
    AreasTab *m_areas = nullptr;
    PageEditorTab *m_editor = nullptr;
};
