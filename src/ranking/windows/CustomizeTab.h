#pragma once

#include "ranking/windows/MissionTab.h"

class ReportSettings;

/// How the reports look.
class CustomizeTab : public MissionTab {
    Q_OBJECT
public:
    CustomizeTab();

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    /// Tells the user of a logo that is not there.
    bool IsCompanyLogoValid();

private:
    ReportSettings *m_settings;
};
