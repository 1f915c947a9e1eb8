#include "missions/MissionHousekeeping.h"

#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "missions/ResultFiles.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;

namespace {
void RemoveNamed(const QString &folder, const QStringList &names)
{
    for (const QString &name : names)
        CommonModule::RemoveFile(CommonProcs::PathJoin(folder, name), true);
}
} // namespace

namespace MissionHousekeeping {

void RemoveOldReporterFiles(const QString &folder, int missionId)
{
    ResultFiles::DeleteOfOthers(folder, missionId);
}

void CleanUpFiles(const QString &folder, int missionId, bool storedPagesToo)
{
    QStringList names = ResultFiles::OfMission(folder, missionId);
    names.removeIf([&](const QString &name) {
        return !name.endsWith(".tmp"_L1, Qt::CaseInsensitive)
            && !(storedPagesToo && ResultFiles::IsStoredPage(name) && !GlobalModule::DesignMode);
    });
    RemoveNamed(folder, names + ResultFiles::LeftByKilledRuns(folder));
}

void OpenPatternLog()
{
    if (!GlobalModule::PrintPatterns)
        return;
    GlobalModule::PatternLog = std::make_shared<CFile>();
    GlobalModule::PatternLog->OpenFile(AppInfo::InProgramFolder(u"patterns.log"_s), CFile::AppendTextShared);
}
} // namespace MissionHousekeeping
