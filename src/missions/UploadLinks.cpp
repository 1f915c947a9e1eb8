#include "missions/UploadLinks.h"

#include "core/CDataStore.h"
#include "missions/MissionLock.h"
#include "missions/MissionSeal.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace CommonProcs;

namespace {
bool IsSamePath(const QString &a, const QString &b)
{
    return QDir::cleanPath(NormalizePath(a)) == QDir::cleanPath(NormalizePath(b));
}

const QString RankingKey = u"txtUploadMissionFile"_s;
const QString SubmitterRecord = u"Email Options Tab"_s;
const QString SubmitterKey = u"UploadMissionFile"_s;

bool IsSubmitter(const QString &mission)
{
    return GetFileExtension(mission).toLower() == "smis"_L1;
}

QString UploadOf(const QString &path)
{
    if (IsSubmitter(path)) {
        CDataStore mission;
        mission.SetFileName(path);
        return mission.Load() ? mission.GetValue(SubmitterRecord, SubmitterKey) : QString();
    }
    KeyedDataFile mission;
    return mission.Load(path) ? mission.GetText(RankingKey) : QString();
}

/// The ranking and submitter missions beside an upload mission that run it.
QStringList MissionsWithUpload(const QString &upload, const QString &folder)
{
    QStringList missions;
    for (const QString &pattern : {u"*.mis"_s, u"*.smis"_s})
        for (const QString &name : FileNames(folder, pattern))
            missions << PathJoin(folder, name);
    missions.removeIf([&](const QString &path) { return !IsSamePath(UploadOf(path), upload); });
    return missions;
}

void SetUploadOfRanking(const QString &path, const QString &upload)
{
    KeyedDataFile mission;
    if (!mission.Load(path))
        return;
    const MissionTrust trust = MissionSeal::Of(mission);
    mission.SetValue(RankingKey, upload);
    MissionSeal::Set(mission, trust);
    mission.Save();
}

void SetUploadOfSubmitter(const QString &path, const QString &upload)
{
    CDataStore mission;
    mission.SetFileName(path);
    if (!mission.Load())
        return;
    const MissionTrust trust = MissionSeal::Of(mission);
    mission.AddRecord(SubmitterRecord);
    mission.SetRecordValue(SubmitterKey, upload);
    MissionSeal::Set(mission, trust);
    if (!mission.Save(false, true))
        throw RunTimeError(ErrorNumber::PathFileAccess, u"FollowUploadMission"_s,
                           u"Cannot write %1."_s.arg(path));
}
} // namespace

QString MissionModule::OpenMissionWithUpload(const QString &upload)
{
    for (const QString &mission : MissionsWithUpload(upload, GetFolder(upload)))
        if (!MissionLock().GetMissionLock(mission))
            return mission;
    return {};
}

void MissionModule::TellStillUploading(const QString &deleted)
{
    if (GetFileExtension(deleted).toLower() != "umis"_L1)
        return;
    QStringList users = MissionsWithUpload(deleted, GetFolder(deleted));
    for (QString &mission : users)
        mission = GetFileName(mission);
    if (!users.isEmpty())
        Questions::Tell(
            u"%1 is deleted, but these missions still upload with it:\r\n\r\n%2\r\n\r\nTheir reports are not "
            "uploaded until you select another one on their Upload/E-mail Reports tab."_s.arg(
                deleted, users.join(u"\r\n"_s)),
            u"Upload Mission Still Used"_s, Questions::Icon::Warning);
}

void MissionModule::FollowUploadMission(const QString &oldPath, const QString &newPath)
{
    for (const QString &mission : MissionsWithUpload(oldPath, GetFolder(newPath)))
        if (MissionLock lock; lock.GetMissionLock(mission))
            (IsSubmitter(mission) ? SetUploadOfSubmitter : SetUploadOfRanking)(mission, newPath);
}
