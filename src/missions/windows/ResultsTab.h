#pragma once

#include "missions/windows/MissionTab.h"

class Download;
class DownloadLists;
class QGroupBox;
class QLabel;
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

    QCheckBox *const chkSummary;
    QCheckBox *const chkVisStats;
    QPushButton *const ResultsButton;

private:
    void BuildRetries();
    void BuildReports();

    Download &m_download;
    QLabel *LastRunLabel;
    DownloadLists *Download1;
    QWidget *fraRetries;
    QGroupBox *Frame1;
};
