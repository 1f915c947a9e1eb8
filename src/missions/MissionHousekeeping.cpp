#include "missions/MissionHousekeeping.h"

#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;

namespace {

void RemoveMatching(const QString &folder, std::initializer_list<QString> masks)
{
    const QString existing = folder.trimmed();
    if (existing.isEmpty() || !CommonProcs::FolderExists(existing))
        return;
    for (const QString &mask : masks)
        CommonModule::RemoveFiles(existing, mask, true);
}
} // namespace

namespace MissionHousekeeping {

void RemoveOldReporterFiles(const QString &folder)
{
    RemoveMatching(folder,
                   {u"alert*.htm"_s, u"archive*.htm"_s, u"comp*.htm"_s, u"concise*.htm"_s,
                    u"enginesummary*.htm"_s, u"keywordsummary*.htm"_s, u"current*.dat"_s, u"detail*.htm"_s,
                    u"history*.dat"_s, u"kw-sear*.*"_s, u"lastrun*.dat"_s, u"log*.htm"_s, u"menu*.htm"_s,
                    u"pagekey*.htm"_s, u"previous*.dat"_s, u"summary*.htm"_s, u"trend*.htm"_s,
                    u"url*.htm"_s});
}

void CleanUpFiles(const QString &folder)
{
    if (!GlobalModule::DesignMode)
        RemoveMatching(folder, {u"kw-sear*.*"_s, u"url-sear*.*"_s});
}

void OpenPatternLog()
{
    if (!GlobalModule::PrintPatterns)
        return;
    GlobalModule::PatternLog = std::make_shared<CFile>();
    GlobalModule::PatternLog->OpenFile(AppInfo::InProgramFolder(u"patterns.log"_s), CFile::AppendTextShared);
}
} // namespace MissionHousekeeping
