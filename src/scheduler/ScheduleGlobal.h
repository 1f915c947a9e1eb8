#pragma once

#include "core/GlobalModule.h"

#include <optional>

struct EventEntry;

/// What the parts of the scheduler share: its texts of events and times, and the programs it knows.
namespace ScheduleGlobal {
inline constexpr int HelpTopic = 161;
QString Title();

/// "Every Monday at 9:00 AM run " and `what`.
QString EventSentence(const EventEntry &event, const QString &what);
/// The day of the last run, "{A:9}" and the sentence with the event's program and command line.
QString NameEvent(const EventEntry &event);
QString DamageText(const EventEntry &event);

/// In the user's form, with the whole year; empty for 0.
QString FormatDate(double date);
using GlobalModule::FormatTimeNoSeconds;
QString FormatDateTimeNoSeconds(double moment);
/// Nothing unless the text is a time of day alone.
std::optional<double> TextToTime(const QString &text);

QString MainProgramPath();
bool MainProgramPresent();
bool IsMainProgram(const QString &program);
QString LinkToolPath();
/// The suite's programs take missions, and tell when they are done with them.
bool RunsMissions(const EventEntry &event);
/// The link tool's plugin, through which the main program runs its missions.
bool CanCreateLinkToolControl();
/// The link tool as a program of its own.
bool IsLinkToolAvailable();
} // namespace ScheduleGlobal
