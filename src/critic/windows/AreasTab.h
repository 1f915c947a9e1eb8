#pragma once

#include "critic/CriticEngine.h"
#include "critic/windows/CriticTab.h"

#include <QMap>

class QGroupBox;
class QLabel;
class QLayout;
class QRadioButton;

/// Which areas of a page are analysed: those recommended for the engine, or the user's choice.
class AreasTab : public CriticTab {
public:
    AreasTab();

    void Load(const CriticMission &mission) override;
    void Save(CriticMission &mission) const override;
    void EngineChosen(const CriticEngine &engine);

private:
    QLayout *BuildAreaBoxes();
    int GetAreasExcludedMask() const;
    void ApplyAreaSettings(int mask);
    void optUseDefaultAreas_Click();

    CriticEngine m_engine;

    QLabel *lblAnalysisAreasInfo;
    QGroupBox *fraAnalysisAreas = nullptr;
    QRadioButton *optUseDefaultAreas;
    QRadioButton *optUseCustomAreas;
    QMap<int, QCheckBox *> m_boxes; ///< by the area's bit
};
