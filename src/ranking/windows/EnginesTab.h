#pragma once

#include "ranking/windows/MissionTab.h"

class EngineList;

class EnginesTab : public MissionTab {
    Q_OBJECT
public:
    EnginesTab();

    void Load(const MissionDataType &mission) override;
    void Save(MissionDataType &mission) const override;

    /// Takes engines off the list, and picks those that the mission has in their place.
    void Withdraw(const QStringList &engines, const MissionDataType &mission);
    int EngineId(const QString &engine) const;
    /// For the next window.
    void StorePreferredEngines() const;

signals:
    /// By the user.
    void EngineSelected(int selectedCount);

private:
    void Pick(const MissionDataType &mission);

    EngineList *EngineList1;
    int m_shownGeo = 0;
};
