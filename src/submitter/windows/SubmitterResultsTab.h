#pragma once

#include "submitter/windows/SubmitterTab.h"

class Download;
class LastRunPanel;
class QPushButton;

/// "Results": how the run's submissions stand, or stood at the end of the last run.
class SubmitterResultsTab : public SubmitterTab {
    Q_OBJECT
public:
    /// The download outlives the page.
    explicit SubmitterResultsTab(Download &download);

    QLineEdit *const RetryText;
    QLineEdit *const WaitText;
    QPushButton *const cmdResults;

    void SetRunning(bool running);
    bool UpdateCheck() const;
    void UpdateLastRunLabel(double lastRunDate);

    void Load(const SubmitterMission &mission) override;
    void Save(SubmitterMission &mission) const override;

private:
    LastRunPanel *m_run;
};
