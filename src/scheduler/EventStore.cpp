#include "scheduler/EventStore.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "scheduler/EventCommandLine.h"
#include "scheduler/Recurrence.h"
#include "scheduler/ScheduleGlobal.h"
#include "scheduler/ScheduledFiles.h"

#include <cmath>
#include <set>

using namespace Qt::StringLiterals;
using CommonProcs::TextToDate;

namespace {
const QString SectionPrefix = u"Event"_s;
const QString HighestKey = u"MaxEventID"_s;

/// It may be wrong, or that of an event that is not written yet.
int HighestNumber(const Profile &store)
{
    return std::max(0, TextFunctions::LeadingInt(store.Get(EventStore::Globals, HighestKey)));
}

/// Found by their names: a wrong MaxEventID hides none of them.
std::set<int> EventNumbers(const Profile &store)
{
    std::set<int> numbers;
    for (const QString &name : store.Sections() + store.Keys(EventStore::EventList)) {
        const int id = QStringView(name).mid(SectionPrefix.size()).toInt();
        const bool isEvent = id > 0 && TextFunctions::SameText(name, EventStore::Section(id));
        if (isEvent && (!store.Keys(name).isEmpty() || !store.Get(EventStore::EventList, name).isEmpty()))
            numbers.insert(id);
    }
    return numbers;
}

/// A time of day, also one behind a date. None given is midnight.
std::optional<double> ReadStartTime(const QString &text)
{
    if (text.isEmpty() || text == u"0")
        return 0;
    const double moment = TextToDate(text);
    return moment != 0 ? moment - std::floor(moment) : ScheduleGlobal::TextToTime(text);
}

/// For an event that was written by hand.
QString ListInCommandLine(const EventEntry &event)
{
    if (!ScheduleGlobal::IsMainProgram(event.Program))
        return {};
    const QString file = EventCommandLine::ListFile(event.CommandLine, event.MissionPath);
    return file.isEmpty() ? EventCommandLine::Arguments(event.CommandLine, u"START"_s).value_or(QString())
                          : ScheduledFiles::ReadList(file).replace(u'\r', u',').replace(u'\n', u',');
}

QString Unreadable(const QString &key, const QString &value)
{
    return u"its %1 \"%2\" cannot be read"_s.arg(key, value);
}
} // namespace

namespace EventStore {

QString Section(int id)
{
    return SectionPrefix + QString::number(id);
}

Profile Read()
{
    return Profile(AppInfo::SchedulerFile());
}

void Change(const std::function<void(Profile &)> &change)
{
    Profile::Change(AppInfo::SchedulerFile(), change);
}

QString Setting(const QString &key, const QString &defaultText)
{
    return Read().Get(Globals, key, defaultText);
}

void SetSetting(const QString &key, const QString &value)
{
    Change([&](Profile &store) { store.Set(Globals, key, value); });
}

EventEntry ReadEvent(const Profile &store, int id)
{
    const QString section = Section(id);
    const auto get = [&](QStringView key, const QString &defaultText = {}) {
        return store.Get(section, key.toString(), defaultText);
    };
    const QString startDate = get(u"StartDate", CommonProcs::DateToText(Dates::Today()));
    const std::optional<double> startTime = ReadStartTime(get(u"StartTime"));

    EventEntry event;
    event.ID = id;
    event.Program = get(u"Program");
    event.CommandLine = get(u"CommandLine");
    event.Frequency = get(u"Frequency", u"DAILY"_s);
    event.StartDate = std::floor(TextToDate(startDate));
    event.StartTime = startTime.value_or(0);
    event.LastRun = TextToDate(get(u"LastRun"));
    event.MissionPath =
        get(u"MissionPath",
            ScheduleGlobal::IsMainProgram(event.Program) ? AppInfo::UserDataFolder()
                                                         : CommonProcs::GetFolder(event.Program));
    event.Missions =
        EventCommandLine::MissionsOfList(get(u"MissionList", ListInCommandLine(event)), event.MissionPath);
    event.SubmitterOnly = get(u"SubmitterOnly") == u"1";
    event.DeleteAfterRun = CommonProcs::TextToBoolean(get(u"DeleteAfterRun"));

    if (event.Program.isEmpty())
        event.Damage = u"it names no program"_s;
    else if (store.Get(EventList, section).isEmpty())
        event.Damage = u"it has no line in [%1]"_s.arg(EventList);
    else if (!Recurrence::IsValid(Recurrence::CalculateFrequencyValue(event.Frequency)))
        event.Damage = Unreadable(u"Frequency"_s, event.Frequency);
    else if (event.StartDate == 0)
        event.Damage = Unreadable(u"StartDate"_s, startDate);
    else if (!startTime)
        event.Damage = Unreadable(u"StartTime"_s, get(u"StartTime"));
    return event;
}

QList<EventEntry> Events(const Profile &store)
{
    QList<EventEntry> events;
    for (const int id : EventNumbers(store))
        events.append(ReadEvent(store, id));
    return events;
}

int EventOfMission(const QString &missionFilePath)
{
    for (const EventEntry &event : Events(Read()))
        if (!event.IsFinished() && event.Missions.contains(missionFilePath, Qt::CaseInsensitive))
            return event.ID;
    return 0;
}

void Describe(Profile &store, int id)
{
    store.Set(EventList, Section(id), ScheduleGlobal::NameEvent(ReadEvent(store, id)));
}

void RecordRun(int id, double moment)
{
    Change([=](Profile &store) {
        if (store.Keys(Section(id)).isEmpty())
            return; // deleted by hand a moment ago
        store.Set(Section(id), u"LastRun"_s, CommonProcs::DateToText(moment, true));
        Describe(store, id);
    });
}

void DeleteEvent(Profile &store, int id)
{
    store.RemoveSection(Section(id));
    store.RemoveKey(EventList, Section(id));
}

int NextEventID()
{
    int id = 1;
    Change([&id](Profile &store) {
        const std::set<int> taken = EventNumbers(store);
        while (taken.contains(id))
            ++id;
        if (id > HighestNumber(store))
            store.Set(Globals, HighestKey, QString::number(id));
    });
    return id;
}

int NumberAboveAll(Profile &store)
{
    const std::set<int> taken = EventNumbers(store);
    const int id = std::max(HighestNumber(store), taken.empty() ? 0 : *taken.rbegin()) + 1;
    store.Set(Globals, HighestKey, QString::number(id));
    return id;
}
} // namespace EventStore
