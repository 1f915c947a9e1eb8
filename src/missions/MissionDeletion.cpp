#include "missions/MissionDeletion.h"

#include "core/GlobalModule.h"
#include "core/OpenFileRegistry.h"
#include "missions/MissionDataType.h"
#include "missions/MissionFile.h"
#include "missions/ResultFiles.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "platform/SameFile.h"
#include "scheduler/EventStore.h"
#include "scheduler/SchedulerClient.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace MissionModule {

QStringList MissionFolders(QStringList missions)
{
    for (const EventEntry &event : EventStore::Events(EventStore::Read()))
        missions += event.Missions;
    QStringList folders{CommonProcs::NormalizePath(GlobalModule::DefaultMissionFolder)};
    for (const QString &mission : std::as_const(missions))
        folders += CommonProcs::NormalizePath(CommonProcs::GetFolder(mission));
    folders.removeAll(QString());
    folders.removeDuplicates();
    return folders;
}

QString FindOtherMission(const QString &file, const std::function<bool(const QString &)> &test)
{
    QStringList missions;
    for (const QString &folder : MissionFolders(QStringList{file} + OpenFileRegistry::Files()))
        CommonProcs::AddFilesToCollection(missions, folder, u"*."_s + CommonProcs::GetFileExtension(file));
    const auto other = std::ranges::find_if(missions, [&](const QString &mission) {
        return !CommonProcs::IsSameFile(mission, file) && test(mission);
    });
    return other == missions.end() ? QString() : *other;
}

QString OtherMissionOfResults(const QString &file, const MissionDataType &mission)
{
    return FindOtherMission(file, [&](const QString &path) {
        KeyedDataFile other;
        return other.Load(path) && MissionIDOf(other) == mission.MissionID
            && CommonProcs::IsSameFile(other.GetText(u"OutputPath"_s), mission.OutputPath);
    });
}

void TellResultsAreKept(const QString &otherMission)
{
    Questions::Tell(u"The results are kept, because the mission '%1' uses them too."_s.arg(otherMission),
                    GetLocalizedText(8808, u"Delete Mission"_s));
}

void DELETEMISSIONDIRECTORY(int missionIndex, const std::function<void()> &closeWindow)
{
    const MissionDataType &mission = *GlobalModule::MissionRecords.at(missionIndex);
    const QString file = GlobalModule::MissionWindows.at(missionIndex).FileName;
    const bool quiet = mission.CriticInvokedMission;

    if (file.isEmpty()) {
        if (!quiet)
            Questions::Tell(12827, u"Unable to delete this mission: it has no file name."_s, 8808,
                            u"Delete Mission"_s, Questions::Icon::Warning);
        return;
    }
    const auto confirm = [quiet](const QString &text, const QString &title) {
        return quiet || Questions::Confirm(text, title, Questions::Icon::Question, false);
    };
    if (const QString other = OtherMissionOfResults(file, mission); !other.isEmpty()) {
        if (!quiet)
            TellResultsAreKept(other);
    } else if (!confirm(
                   u"Do you want to permanently delete this mission's results in '%1'? Other files there are "
                   "kept."_s.arg(mission.OutputPath),
                   u"Delete Results"_s)) {
        return;
    } else if (CommonProcs::IsAbsolutePath(mission.OutputPath)) {
        ResultFiles::Delete(mission);
    }

    if (!confirm(GetLocalizedText(12830,
                                  u"Do you want to permanently delete this mission '%1' (the "
                                  "mission window will be closed)?"_s,
                                  {{u"%1"_s, file}}),
                 GetLocalizedText(8808, u"Delete Mission"_s)))
        return;
    CommonModule::RemoveFile(file);
    SchedulerClient::TellStillScheduled(file);
    closeWindow();
}
} // namespace MissionModule
