#include "scheduler/CUpgradeMgr.h"

#include "core/CFile.h"
#include "platform/NamedEvent.h"
#include "platform/SettingsFile.h"
#include "scheduler/ChildProgram.h"
#include "scheduler/EventStore.h"
#include "scheduler/PoliteDefault.h"
#include "scheduler/ScheduleGlobal.h"
#include "scheduler/ScheduledFiles.h"

using namespace Qt::StringLiterals;
using namespace CommonProcs;
using ScheduleGlobal::MainProgramPath;

namespace {
bool IsOneOf(const QString &program, const QStringList &names)
{
    return names.contains(GetFileName(program), Qt::CaseInsensitive);
}

void SetMainProgram(Profile &store, const EventEntry &event)
{
    store.Set(EventStore::Section(event.ID), u"Program"_s, MainProgramPath());
    if (event.Damage.isEmpty())
        EventStore::Describe(store, event.ID);
}

void UpgradeEvent(Profile &store, const EventEntry &event)
{
    ScheduledFiles::Follow(store, event.ID, [&event](const QString &path) {
        for (const QString &folder : {event.MissionPath, AppInfo::UserDataFolder()}) {
            if (const QString moved = PathJoin(folder, GetFileName(path));
                !FileExists(path) && FileExists(moved))
                return moved;
        }
        return path;
    });
    if (!FileExists(event.Program)
        && IsOneOf(event.Program, {u"RKOpal20.exe"_s, u"Rankora3.exe"_s, AppInfo::MainProgramFile()}))
        SetMainProgram(store, event);
}

/// Empty without such a file.
QString LegacyEvents()
{
    for (const QString &name : {u"rksched2.ini"_s, u"rksched.ini"_s}) {
        const QString path = PathJoin(AppInfo::SharedFolder(), name);
        if (CFile file; FileExists(path) && file.OpenFile(path, CFile::ReadText))
            return file.ReadFile();
    }
    return {};
}
} // namespace

namespace RkSched3::CUpgradeMgr {

bool Upgraded()
{
    return SettingsFile::Read(u"Application", u"Upgraded") == u"3.0D";
}

void Upgrade()
{
    NamedEvent done;
    done.Create(u"RK3UpgradeEvent"_s);
    ChildProgram program;
    QObject::connect(&program, &QProcess::finished, &program, [&done] { done.Set(); });
    if (program.Start(MainProgramPath(), {u"-UPGRADE"_s}))
        done.Wait(-1);
}

void ImportLegacySchedulerIni()
{
    const QString events = FileExists(AppInfo::SchedulerFile()) ? QString() : LegacyEvents();
    if (events.isEmpty())
        return;
    if (const QString cause = ReplaceFile(AppInfo::SchedulerFile(), events.toUtf8()); !cause.isEmpty())
        throw RunTimeError(ErrorNumber::DeviceError, u"ImportLegacySchedulerIni"_s, cause);
    EventStore::Change([](Profile &store) {
        for (const EventEntry &event : EventStore::Events(store))
            if (IsOneOf(event.Program, {u"RK2.EXE"_s, u"RKOPAL2.EXE"_s, u"RKOPAL.EXE"_s}))
                SetMainProgram(store, event);
    });
    ScheduleGlobal::GetDefaultToPolite();
}

void UpgradeSchedulerIni()
{
    using EventStore::Globals;
    EventStore::Change([](Profile &store) {
        const bool marked = store.Get(Globals, u"Upgraded"_s) == u"3.0"
            && store.Get(Globals, u"UpgradedPath"_s) == AppInfo::SchedulerFile();
        for (const EventEntry &event : EventStore::Events(store)) {
            // The programs can move while the user's files stay where they are.
            const bool programMoved =
                ScheduleGlobal::IsMainProgram(event.Program) && !FileExists(event.Program);
            if ((!marked || programMoved) && event.Damage.isEmpty() && event.Program != MainProgramPath())
                UpgradeEvent(store, event);
        }
        store.Set(Globals, u"Upgraded"_s, u"3.0"_s);
        store.Set(Globals, u"UpgradedPath"_s, AppInfo::SchedulerFile());
    });
}
} // namespace RkSched3::CUpgradeMgr
