#pragma once

#include "ranking/windows/MissionTab.h"

class QGroupBox;

/// Whether a run hands its rankings to the Glintboards, and where these keep their data.
class GlintboardTab : public MissionTab {
    Q_OBJECT
public:
    GlintboardTab();

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

private:
    void cmdGlintboardDataStoreLocation_Click();

    QGroupBox *chkExportToGlintboard;
    QLineEdit *txtGlintboardDataStoreLocation;
};
