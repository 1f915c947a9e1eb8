#pragma once

#include "critic/CriticEngine.h"
#include "critic/windows/CriticTab.h"

class QLabel;
class QListWidget;
class QPushButton;
class QVBoxLayout;

/// With what the page is compared: the engine's averages, its top pages, pages of the user's choice.
class ComparisonsTab : public CriticTab {
public:
    ComparisonsTab();

    void Load(const CriticMission &mission) override;
    void Save(CriticMission &mission) const override;
    void EngineChosen(const CriticEngine &engine);
    /// A run does with fewer top pages, or with none.
    void SetTopXXCount(int count);
    /// The marked entry of the list; empty without one.
    QString SelectedPage() const;

    QLineEdit *const txtTopXXCount;

private:
    void BuildEngineGroup(QVBoxLayout *group);
    void BuildListGroup(QVBoxLayout *group);
    void UpdateControls();
    void SetOptionState(bool compareToTop);
    void cmdAddComparisonPage_Click();
    void cmdDeleteComparisonPage_Click();

    CriticEngine m_engine;

    QCheckBox *chkCompareToEngineStats;
    QCheckBox *chkCompareToTopXX;
    QLabel *lblTopXXCount;
    QCheckBox *chkExcludeChanged;
    QCheckBox *chkScanTopXX;
    QCheckBox *chkHideTopXXStatistics;
    QCheckBox *chkCompareToList;
    QListWidget *lstComparisonPages;
    QPushButton *cmdAddComparisonPage;
    QPushButton *cmdDeleteComparisonPage;
    QCheckBox *chkHideComparisonStatistics;
    QLabel *m_noAverages = nullptr; ///< where there are some, nothing is said
};
