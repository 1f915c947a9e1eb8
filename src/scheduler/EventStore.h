#pragma once

#include "platform/Profile.h"

/// What the scheduler needs to know of an event. Its other keys are the editor's.
struct EventEntry {
    int ID = 0;
    QString Program;
    QString CommandLine;
    QString Frequency;
    double StartDate = 0;
    double StartTime = 0;
    double LastRun = 0; ///< 0: never
    QString MissionPath;
    QStringList Missions; ///< with their folders
    bool SubmitterOnly = false;
    bool DeleteAfterRun = false;
    /// Why it cannot run; empty for a sound one.
    QString Damage;

    double Start() const { return StartDate + StartTime; }
    bool IsFinished() const { return DeleteAfterRun && LastRun != 0; }
};

/// The file of the scheduled events, which users also edit by hand.
namespace EventStore {
inline const QString Globals = QStringLiteral("Globals");
inline const QString EventList = QStringLiteral("EventList");
/// The event's own, and its key in EventList.
QString Section(int id);

Profile Read();
void Change(const std::function<void(Profile &)> &change);
/// The keys of Globals
QString Setting(const QString &key, const QString &defaultText = {});
void SetSetting(const QString &key, const QString &value);

EventEntry ReadEvent(const Profile &store, int id);
/// All of which the file has a trace, damaged and finished ones too, by number.
QList<EventEntry> Events(const Profile &store);
/// The first that has the mission still to run; 0 without one.
int EventOfMission(const QString &missionFilePath);

/// Writes the event's line of EventList anew.
void Describe(Profile &store, int id);
void RecordRun(int id, double moment);
void DeleteEvent(Profile &store, int id);
/// The lowest free number, which no other program will take.
int NextEventID();
/// For an event that is written at once: numbers below may belong to an editor that is still open.
int NumberAboveAll(Profile &store);
} // namespace EventStore
