#pragma once

#include <QList>
#include <QString>

/// The scheduler as the main program uses it. No call waits for the scheduler.
namespace SchedulerClient {

// These go to the running scheduler, or start it. When its program is missing they tell the user.

void Show();
/// Opens the event editor on a new event that runs the mission.
void CreateNewEvent(const QString &missionFilePath);
/// Opens the event editor on the first event that runs the mission; without one nothing happens.
void EditEvent(const QString &missionFilePath);

struct MissionEvent {
    QString Description; ///< "Every Monday at 9:00 AM"
    QString MissionFilePath;
};
/// One item for each mission of each event that is to run, in the order of the events. Comes from
/// AppInfo::SchedulerFile, whether the scheduler runs or not; throws when that cannot be read.
QList<MissionEvent> GetMissionEventDescriptions();
/// Names the events that still run a mission which the user has deleted.
void TellStillScheduled(const QString &missionFilePath);
} // namespace SchedulerClient
