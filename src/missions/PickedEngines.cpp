#include "missions/PickedEngines.h"

#include "core/EngineDefinition.h"
#include "missions/MissionFile.h"
#include "missions/MissionLock.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace MissionModule {

QStringList SuccessorsOf(const QString &engine)
{
    const EngineDefinition definition(CommonProcs::MakeSafeName(engine));
    const QString names = definition.Text(u"NewEngineName158");
    QStringList successors =
        CommonProcs::Tokens(names.isEmpty() ? definition.Text(u"NewEngineName") : names, u"\r\n"_s);
    successors.removeAll(QString());
    successors.removeAll(engine);
    return successors;
}

void PickEngines(MissionDataType &mission, const QStringList &engines)
{
    QStringList oldNames;
    QStringList errors;
    for (const QString &engine : engines) {
        const auto found =
            std::find_if(mission.PickedEngines.begin(), mission.PickedEngines.end(),
                         [&engine](const QString &name) { return TextFunctions::SameText(name, engine); });
        const qsizetype former = found - mission.PickedEngines.begin(); // past the end: none
        oldNames.append(mission.OldEngineName.value(former));
        errors.append(mission.PickedEnginesDetailError.value(former));
    }
    mission.PickedEngines = engines;
    mission.OldEngineName = oldNames;
    mission.PickedEnginesDetailError = errors;
}

void ReplaceRetiredEngines(MissionDataType &mission)
{
    QStringList engines;
    QStringList oldNames;
    QStringList errors;
    const auto add = [&](const QString &engine, const QString &oldName, const QString &error) {
        if (engine.isEmpty() || engines.contains(engine, Qt::CaseInsensitive))
            return;
        engines.append(engine);
        oldNames.append(oldName);
        errors.append(error);
    };

    for (qsizetype i = 0; i < mission.PickedEngines.size(); ++i) {
        const QString engine = mission.PickedEngines.at(i);
        const QStringList successors = SuccessorsOf(engine);
        if (successors.isEmpty())
            add(engine, {}, mission.PickedEnginesDetailError.value(i));
        for (const QString &successor : successors)
            add(successor, engine, {});
    }
    mission.PickedEngines = engines;
    mission.OldEngineName = oldNames;
    mission.PickedEnginesDetailError = errors;
}

bool PickEnginesInFile(const QString &filename, const QStringList &engines)
{
    MissionLock lock;
    MissionDataType mission;
    if (!lock.GetMissionLock(filename) || !READMISSIONFROMFILE(mission, filename))
        return false;
    PickEngines(mission, engines);
    return WRITEMISSIONTOFILE(mission, filename);
}
} // namespace MissionModule
