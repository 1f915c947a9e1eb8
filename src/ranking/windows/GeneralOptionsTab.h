#pragma once

#include "ranking/windows/MissionTab.h"

class QButtonGroup;
class QPushButton;
class QVBoxLayout;

/// How far and how fast a mission searches, and how its reports count sponsored listings.
class GeneralOptionsTab : public MissionTab {
    Q_OBJECT
public:
    GeneralOptionsTab();

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    /// Many engines are searched slowly, unless the user has said otherwise.
    void ProposeSlowSearch(int engineCount);
    /// The user has taken back a high number of downloads and not entered another yet.
    bool ReenterSimultaneous() const { return m_bReenterSimultaneous; }

    QLineEdit *const SimulText;
    QLineEdit *const txtMinSearchDelay;
    QLineEdit *const txtMaxSearchDelay;
    // The deep search
    QLineEdit *const txtTopPages;
    QPushButton *const CmdAnalyzeNow;
    QCheckBox *const chkLinkPop;

private:
    enum DelayOption { DefaultDelays = 0, CustomDelays = 1 };

    void BuildLimits(QVBoxLayout *group);
    void BuildSlowSearch(QVBoxLayout *group);
    void BuildDeepSearch(QVBoxLayout *group);
    void BuildDisplayOptions(QVBoxLayout *group);
    void UpdateDelayControls();

    void optUseDefaultorCustomSlowSearch_Click(int option);
    void SimulText_LostFocus();
    void MatchesText_LostFocus();

    QLineEdit *MatchesText;
    QCheckBox *chkSlowSearch;
    QWidget *fraDelays;
    QButtonGroup *optUseDefaultorCustomSlowSearch;
    QButtonGroup *optSponsoredOptions;

    std::pair<QString, QString> m_customDelays; ///< kept while the default ones are shown
    int m_SlowSearchOption = DefaultDelays;
    bool m_bUserSetSlowSearch = false;
    bool m_bReenterSimultaneous = false;
};
