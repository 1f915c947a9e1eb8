#pragma once

#include "submitter/windows/SubmitterTab.h"

class QVBoxLayout;

/// "A. General Options": how fast is submitted, and where the results are kept.
class SubmitterOptionsTab : public SubmitterTab {
    Q_OBJECT
public:
    SubmitterOptionsTab();

    QLineEdit *const txtOutputPath;

    /// A mission that has no results folder yet is offered one named after its domain. That
    /// changes no mission.
    void ProposeOutputPath(const QString &domain);
    /// The mission was saved: the folder that it was offered is its own from now on.
    void KeepOutputPath() { m_hasOutputPath = true; }

    void Load(const SubmitterMission &mission) override;
    void Save(SubmitterMission &mission) const override;
    std::optional<SubmitterProblem> Check(const SubmitterPages &rows) override;

private:
    void AddPerformance(QVBoxLayout *layout);
    void AddArchive(QVBoxLayout *layout);
    std::optional<SubmitterProblem> CheckPerformance() const;
    std::optional<SubmitterProblem> CheckDelays();

    void txtSimulSubmissions_LostFocus();
    void cmdOutputBrowse_Click();

    bool m_userOutputPath = false;
    bool m_hasOutputPath = false;
    bool m_bReenterSimul = false;

    QLineEdit *txtSimulSubmissions;
    QLineEdit *txtTimeout;
    QCheckBox *chkSlowSubmit;
    QLineEdit *txtMinSubmitDelay;
    QLineEdit *txtMaxSubmitDelay;
    QCheckBox *chkArchive;
    QLineEdit *txtArchiveDays;
};
