#include "upgrade/ScheduledEvents.h"

#include "core/Containers.h"
#include "core/modRankora.h"
#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/SameFile.h"
#include "scheduler/EventCommandLine.h"
#include "scheduler/EventStore.h"
#include "scheduler/ScheduleGlobal.h"
#include "upgrade/EarlierInstallation.h"
#include "upgrade/PathRewriter.h"
#include "upgrade/StoredTexts.h"

using namespace Qt::StringLiterals;
using namespace CommonProcs;
using EventCommandLine::Escaped;

namespace {
/// Names without a folder are sought in `folder` first.
QStringList ListFilesOf(const QString &commandLine, const QString &folder)
{
    const QString start = u"START"_s;
    QStringList files;
    for (const QString &entry :
         EventCommandLine::Arguments(commandLine, start).value_or(QString()).split(u','))
        files +=
            EventCommandLine::ListFile(EventCommandLine::WithArguments(commandLine, start, entry), folder);
    files.removeAll(QString());
    return files;
}

class EventUpgrade {
public:
    EventUpgrade(Profile &store, int id, const EarlierInstallation &earlier);
    void Run(const CFileList &migrated);

private:
    void AddMove(const QString &oldPath, const QString &newPath);
    void ConvertListFile(const QString &path);

    Profile &m_store;
    const QString m_section;
    const EarlierInstallation &m_earlier;
    // Where its names without a folder were sought, and will be: an event may name a folder of its own.
    const QString m_oldFolder;
    const QString m_newFolder;
    PathRewriter m_moves;
};

EventUpgrade::EventUpgrade(Profile &store, int id, const EarlierInstallation &earlier)
    : m_store(store)
    , m_section(EventStore::Section(id))
    , m_earlier(earlier)
    , m_oldFolder(store.Get(m_section, u"MissionPath"_s, earlier.PreviousAppPath))
    , m_newFolder(store.Get(m_section, u"MissionPath"_s, AppInfo::UserDataFolder()))
{
}

void EventUpgrade::Run(const CFileList &migrated)
{
    const QString commandLine = u"CommandLine"_s;
    if (m_store.Get(EventStore::EventList, m_section).trimmed().isEmpty())
        return;
    for (const CFileList::ItemPointer &mission : migrated)
        AddMove(mission->FullPathName(), PathJoin(mission->NewPath, mission->NewName));
    for (const QString &list : ListFilesOf(m_store.Get(m_section, commandLine), m_oldFolder))
        ConvertListFile(list);
    m_moves.AddFile(m_earlier.PreviousExePath, ScheduleGlobal::MainProgramPath());

    const Replacement values[] = {
        {EventStore::EventList, m_section}, {m_section, u"MissionList"_s}, {m_section, commandLine}};
    for (const auto &[section, key] : values)
        m_store.Set(section, key, m_moves.Rewrite(m_store.Get(section, key)));
    m_store.Set(m_section, u"Program"_s, ScheduleGlobal::MainProgramPath());
}

void EventUpgrade::AddMove(const QString &oldPath, const QString &newPath)
{
    const QString reference = EventCommandLine::ListOfMissions({newPath}, m_newFolder);
    for (const QString &spelling : {oldPath, Escaped(oldPath)}) {
        m_moves.AddFile(spelling, reference);
        if (IsSameFile(GetFolder(oldPath), m_oldFolder))
            m_moves.AddFile(GetFileName(spelling), reference);
    }
}

/// One in the earlier program's folder goes along; others are rewritten where they lie.
void EventUpgrade::ConvertListFile(const QString &path)
{
    if (!FileExists(path))
        return;
    const bool goesAlong = IsSameFile(GetFolder(path), m_earlier.PreviousAppPath);
    const QString newPath = goesAlong ? PathJoin(AppInfo::UserDataFolder(), GetFileName(path)) : path;
    modRankora::FileCopy(path, newPath);
    StoredTexts::Rewrite(newPath,
                         [this](const QString &, const QString &list) { return m_moves.Rewrite(list); });
    AddMove(path, newPath);
}
} // namespace

QStringList ScheduledEvents::ListFiles()
{
    QStringList files;
    for (const EventEntry &event : EventStore::Events(EventStore::Read()))
        files += ListFilesOf(event.CommandLine, event.MissionPath);
    return files;
}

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
        for (const EventEntry &event : EventStore::Events(store))
            EventUpgrade(store, event.ID, earlier).Run(migrated);
    });
}
