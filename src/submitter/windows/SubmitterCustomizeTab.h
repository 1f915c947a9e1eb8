#pragma once

#include "submitter/windows/SubmitterTab.h"

class ReportSettings;

/// "Customize": how the submission report looks.
class SubmitterCustomizeTab : public SubmitterTab {
    Q_OBJECT
public:
    SubmitterCustomizeTab();

    void Load(const SubmitterMission &mission) override;
    void Save(SubmitterMission &mission) const override;
    std::optional<SubmitterProblem> Check(const SubmitterPages &rows) override;

private:
    ReportSettings *m_settings;
};
