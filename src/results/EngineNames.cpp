#include "results/EngineNames.h"

#include "missions/MissionDataType.h"

EngineNames::EngineNames(const MissionDataType &mission)
{
    for (qsizetype i = 0; i < qMin(mission.PickedEngines.size(), mission.OldEngineName.size()); ++i) {
        const QString former = mission.OldEngineName.at(i).trimmed().toLower();
        if (!former.isEmpty() && !mission.PickedEngines.contains(former, Qt::CaseInsensitive))
            m_present.insert(former, mission.PickedEngines.at(i));
    }
}
