#include "missions/UploadLinks.h"

#include "core/CDataStore.h"
#include "missions/MissionLock.h"
#include "missions/MissionSeal.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "platform/RunTimeError.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace CommonProcs;

namespace {
bool IsSamePath(const QString &a, const QString &b)
{
    return QDir::cleanPath(NormalizePath(a)) == QDir::cleanPath(NormalizePath(b));
}

void FollowInRanking(const QString &path, const QString &oldUpload, const QString &newUpload)
{
    const QString key = u"txtUploadMissionFile"_s;
    KeyedDataFile mission;
    if (!mission.Load(path) || !IsSamePath(mission.GetText(key), oldUpload))
        return;
    const bool isOurs = MissionSeal::IsOn(mission);
    mission.SetValue(key, newUpload);
    if (isOurs)
        MissionSeal::Set(mission);
    mission.Save();
}

void FollowInSubmitter(const QString &path, const QString &oldUpload, const QString &newUpload)
{
    const QString record = u"Email Options Tab"_s;
    const QString key = u"UploadMissionFile"_s;
    CDataStore mission;
    mission.SetFileName(path);
    if (!mission.Load() || !IsSamePath(mission.GetValue(record, key), oldUpload))
        return;
    const bool isOurs = MissionSeal::IsOn(mission);
    mission.AddRecord(record);
    mission.SetRecordValue(key, newUpload);
    if (isOurs)
        MissionSeal::Set(mission);
    if (!mission.Save(false, true))
        throw RunTimeError(ErrorNumber::PathFileAccess, u"FollowUploadMission"_s,
                           u"Cannot write %1."_s.arg(path));
}
} // namespace

void MissionModule::FollowUploadMission(const QString &oldPath, const QString &newPath)
{
    const QString folder = GetFolder(newPath);
    for (const auto &[pattern, follow] :
         {std::pair(u"*.mis"_s, &FollowInRanking), std::pair(u"*.smis"_s, &FollowInSubmitter)}) {
        for (const QString &name : FileNames(folder, pattern)) {
            const QString mission = PathJoin(folder, name);
            if (MissionLock lock; lock.GetMissionLock(mission))
                follow(mission, oldPath, newPath);
        }
    }
}
