#pragma once

#include "ranking/windows/MissionTab.h"

class Download;
class LastRunPanel;
class QGroupBox;
class QPushButton;

/// The searches of the last or the present run, the retries, and the choice of reports.
class ResultsTab : public MissionTab {
    Q_OBJECT
public:
    explicit ResultsTab(Download &download);

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    /// 0 for a mission that never ran.
    void ShowLastRun(double date);
    void SetRunning(bool running);
    bool UpdateCheck() const;

    QCheckBox *const chkSummary;
    QCheckBox *const chkVisStats;
    QPushButton *const ResultsButton;

private:
    void BuildReports();

    LastRunPanel *m_run;
    QGroupBox *Frame1;
};
