#include "ranking/windows/EnginesTab.h"

#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "engines/windows/EngineList.h"
#include "missions/PickedEngines.h"

#include <QVBoxLayout>

using namespace Qt::StringLiterals;

EnginesTab::EnginesTab()
    : EngineList1(Named(new EngineList, u"EngineList1"_s))
{
    PageLayout(this)->addWidget(EngineList1);
    setFocusProxy(EngineList1);
    EngineList1->SetSubmitOneVisible(false);

    GlobalModule::LoadCustomEngine();
    EngineList1->InitRankingEngines();

    connect(EngineList1, &EngineList::StateChanged, this, [this] {
        // Turning to the other list is only looking.
        if (std::exchange(m_shownGeo, EngineList1->EngineGeo()) == EngineList1->EngineGeo())
            emit Changed();
    });
    connect(EngineList1, &EngineList::EngineSelected, this, [this] {
        emit Changed();
        emit EngineSelected(EngineList1->SelectedCount());
    });
}

void EnginesTab::Load(const MissionDataType &mission)
{
    EngineList1->SetDontPromptForFilteredEngines(true);
    Pick(mission);
    EngineList1->SetEngineGeo(mission.EngineGeo);
    m_shownGeo = EngineList1->EngineGeo();
    EngineList1->SetEngineType(mission.EngineType);
    EngineList1->SetEngineImportance(mission.EngineImportance);
    EngineList1->SetEngineRegion(mission.EngineRegion);
    EngineList1->SetDontPromptForFilteredEngines(false);
}

void EnginesTab::Save(MissionDataType &mission) const
{
    MissionModule::PickEngines(mission, EngineList1->SelEngineList().split(u',', Qt::SkipEmptyParts));
    mission.EngineGeo = EngineList1->EngineGeo();
    mission.EngineType = EngineList1->EngineType();
    mission.EngineImportance = EngineList1->EngineImportance();
    mission.EngineRegion = EngineList1->EngineRegion();
}

void EnginesTab::Withdraw(const QStringList &engines, const MissionDataType &mission)
{
    for (const QString &engine : engines)
        EngineList1->RemoveEngine(engine);
    for (const QString &engine : EngineList1->SelEngineList().split(u','))
        EngineList1->SetSelected(engine, false);
    Pick(mission);
    emit Changed();
}

int EnginesTab::EngineId(const QString &engine) const
{
    return EngineList1->EngineId(engine);
}

void EnginesTab::StorePreferredEngines() const
{
    EngineList1->StorePreferredRankingEngines();
}

void EnginesTab::Pick(const MissionDataType &mission)
{
    if (!mission.PickedEngines.isEmpty()) // the list would take no names for all
        EngineList1->SetSelEngineList(mission.PickedEngines.join(u','));
}
