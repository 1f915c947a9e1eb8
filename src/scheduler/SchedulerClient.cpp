#include "scheduler/SchedulerClient.h"

#include "platform/AppInfo.h"
#include "platform/FailSafe.h"
#include "platform/Questions.h"
#include "platform/ResourceLib.h"
#include "platform/TextFunctions.h"
#include "scheduler/EventStore.h"
#include "scheduler/ScheduleGlobal.h"
#include "scheduler/SchedulerRequest.h"

#include <QProcess>

using namespace Qt::StringLiterals;

namespace {
bool IsEnglish()
{
    const int language = ResourceLib::Language().Lcid();
    return language == 0 || language == 1033;
}

void Ask(const SchedulerRequest &request)
{
    if (request.Send())
        return;
    QStringList arguments = request.Arguments();
    if (!IsEnglish())
        arguments << u"LANGID:%1"_s.arg(ResourceLib::Language().Lcid());
    for (const QString &folder : {u""_s, u"Scheduler/"_s}) {
        if (QProcess::startDetached(AppInfo::ProgramPath(folder + SchedulerRequest::Name), arguments))
            return;
    }
    Questions::Tell(u"The scheduler program %1 is missing or cannot be started."_s.arg(
                        AppInfo::ProgramPath(SchedulerRequest::Name)),
                    u"Scheduler Not Found"_s, Questions::Icon::Warning);
}
} // namespace

namespace SchedulerClient {

void Show()
{
    Ask({});
}

void CreateNewEvent(const QString &missionFilePath)
{
    Ask({SchedulerRequest::CreateNewEvent, missionFilePath});
}

void EditEvent(const QString &missionFilePath)
{
    if (EventStore::EventOfMission(missionFilePath) != 0)
        Ask({SchedulerRequest::EditEvent, missionFilePath});
}

QList<MissionEvent> GetMissionEventDescriptions()
{
    QList<MissionEvent> items;
    for (const EventEntry &event : EventStore::Events(EventStore::Read())) {
        if (event.IsFinished() || !event.Damage.isEmpty())
            continue;
        QString text = ScheduleGlobal::EventSentence(event, u"Scheduler"_s);
        if (IsEnglish())
            text = text.section(u" run "_s, 0, 0).simplified();
        for (const QString &mission : event.Missions)
            items.append({text, mission});
    }
    return items;
}

void TellStillScheduled(const QString &missionFilePath)
{
    QStringList events;
    FailSafe::Quietly([&] {
        for (const MissionEvent &event : GetMissionEventDescriptions()) {
            if (TextFunctions::SameText(event.MissionFilePath, missionFilePath))
                events += event.Description;
        }
    });
    if (!events.isEmpty())
        Questions::Tell(
            u"%1 is deleted, but the Scheduler still runs it:\r\n\r\n%2\r\n\r\nOpen the Scheduler to change "
            "that."_s.arg(missionFilePath, events.join(u"\r\n"_s)),
            u"Mission Still Scheduled"_s, Questions::Icon::Warning);
}
} // namespace SchedulerClient
