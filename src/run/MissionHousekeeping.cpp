#include "run/MissionHousekeeping.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {

void RemoveMatching(const QString &folder, std::initializer_list<QString> masks)
{
    const QString existing = folder.trimmed();
    if (existing.isEmpty() || !CommonProcs::FolderExists(existing))
        return;
    for (const QString &mask : masks)
        CommonModule::RemoveFile(CommonProcs::PathJoin(existing, mask), true);
}

QString CountText(int count, int oneNumber, const QString &one, int manyNumber, const QString &many)
{
    if (count == 1)
        return GetLocalizedText(oneNumber, one) + u' ';
    return CommonProcs::FormatMessage(GetLocalizedText(manyNumber, many), {{u"%1"_s, QString::number(count)}})
        + u' ';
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

QString FormatElapsedTime(int seconds)
{
    const int hours = seconds / 3600;
    const int minutes = seconds % 3600 / 60;
    QString text;
    if (hours > 0)
        text += CountText(hours, 9885, u"1 Hour,"_s, 9886, u"%1 Hours,"_s);
    if (hours > 0 || minutes > 0)
        text += CountText(minutes, 9888, u"1 Min,"_s, 9887, u"%1 Mins,"_s);
    return text + CountText(seconds % 60, 9889, u"1 Sec,"_s, 9890, u"%1 Secs,"_s);
}
} // namespace MissionHousekeeping
