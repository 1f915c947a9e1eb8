#include "upgrade/ScheduledEvents.h"

#include "core/Containers.h"
#include "core/modRankora.h"
#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/SameFile.h"
#include "scheduler/EventStore.h"
#include "scheduler/ScheduleGlobal.h"
#include "scheduler/ScheduledFiles.h"
#include "upgrade/EarlierInstallation.h"

using namespace Qt::StringLiterals;
using namespace CommonProcs;

namespace {
/// Lists of missions in the earlier program's folder go along; others are rewritten where they lie.
void TakeListsAlong(const Profile &store, const EarlierInstallation &earlier, CFileList &moved)
{
    for (const QString &list : ScheduledFiles::Lists(store)) {
        if (!FileExists(list) || !IsSameFile(GetFolder(list), earlier.PreviousAppPath))
            continue;
        const QString name = GetFileName(list);
        modRankora::FileCopy(list, PathJoin(AppInfo::UserDataFolder(), name));
        moved.Add(name, GetFolder(list), GetFileExtension(name), AppInfo::UserDataFolder(), name);
    }
}
} // namespace

void ScheduledEvents::UpgradeScheduler(const EarlierInstallation &earlier, const CFileList &migrated)
{
    const QString old = EarlierInstallation::FirstExisting(
        {earlier.File(u"rksched20.ini"_s), earlier.File(u"rksched2.ini"_s), earlier.File(u"rksched.ini"_s)});
    if (old.isEmpty())
        return;
    MissionModule::KeepBackup(AppInfo::SchedulerFile());
    modRankora::FileCopy(old, AppInfo::SchedulerFile());
    if (migrated.Count() == 0)
        return;
    EventStore::Change([&](Profile &store) {
        const QList<EventEntry> events = EventStore::Events(store);
        for (const EventEntry &event : events) {
            const QString section = EventStore::Section(event.ID);
            // There the earlier scheduler sought names without a folder.
            store.Set(section, u"MissionPath"_s,
                      store.Get(section, u"MissionPath"_s, earlier.PreviousAppPath));
            store.Set(section, u"Program"_s, ScheduleGlobal::MainProgramPath());
        }
        CFileList moved = migrated;
        TakeListsAlong(store, earlier, moved);
        for (const EventEntry &event : events) {
            ScheduledFiles::Follow(store, event.ID, ScheduledFiles::PlacesIn(moved));
            if (EventStore::ReadEvent(store, event.ID).Damage.isEmpty())
                EventStore::Describe(store, event.ID); // its line names the program
        }
    });
}
