#include "scheduler/ScheduleGlobal.h"

#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/TextFunctions.h"
#include "scheduler/EventStore.h"
#include "scheduler/Recurrence.h"

#include <QLocale>

using namespace Qt::StringLiterals;
using namespace Recurrence;
using CommonModule::GetLocalizedText;

namespace {
/// %1 stands for the time, %2 for what runs, %3 for the detail.
struct Sentence {
    int Number;
    QString Text;
    QString Detail = {};
};

Sentence WeeklySentence(int weekday)
{
    return {10705 + weekday, u"Every "_s + WeekdayName(weekday) + u" at %1 run %2"_s};
}

Sentence DailySentence(qint32 frequency)
{
    QStringList days;
    for (int weekday = 0; weekday < Weekdays; ++weekday)
        if (frequency & WeekdayBit(weekday))
            days << GetLocalizedText(11315 + weekday, WeekdayName(weekday));
    return {10715, u"Daily %3 at %1 run %2"_s, days.join(u' ')};
}

Sentence SentenceOf(qint32 frequency, double start)
{
    const QString date = ScheduleGlobal::FormatDate(start);
    const QString day = QString::number(Dates::ToDate(start).day());
    switch (frequency) {
    case Weekly:
        return WeeklySentence(WeekdayOf(start));
    case Monthly:
        return {10712, u"On day %3 at %1 run %2"_s, day};
    case BiMonthly:
        return {10766, u"Every Other Month On day %3 at %1 run %2"_s, day};
    case Quarterly:
        return {10713, u"Quarterly on %3 at %1 run %2"_s, date};
    case OneTime:
        return {10714, u"On %3 at %1 run %2"_s, date};
    }
    if (frequency & Daily)
        return DailySentence(frequency);
    if (frequency & EveryNWeeks)
        return {10767, u"Every %3 Weeks at %1 run %2"_s, QString::number(WeeksOf(frequency))};
    for (int weekday = 0; weekday < Weekdays; ++weekday) {
        if (frequency == (Every | WeekdayBit(weekday)))
            return WeeklySentence(weekday);
        for (int ordinal = 0; ordinal < Ordinals; ++ordinal) {
            if (frequency == (Every | OrdinalBit(ordinal) | WeekdayBit(weekday)))
                return {10730 + Weekdays * ordinal + weekday,
                        u"Every "_s + OrdinalName(ordinal) + u' ' + WeekdayName(weekday)
                            + u" at %1 run %2"_s};
        }
    }
    return {10765, u"%3 at %1 run %2"_s, date};
}
} // namespace

namespace ScheduleGlobal {

QString Title()
{
    return u"Rankora 3.0 Scheduler"_s;
}

QString EventSentence(const EventEntry &event, const QString &what)
{
    const qint32 frequency = CalculateFrequencyValue(event.Frequency);
    const double named = frequency == Quarterly
        ? CalculateNextRunDate(frequency, event.Start(), event.LastRun)
        : event.StartDate;
    const Sentence sentence = SentenceOf(frequency, named);
    return GetLocalizedText(
        sentence.Number, sentence.Text,
        {{u"%1"_s, FormatTimeNoSeconds(event.StartTime)}, {u"%2"_s, what}, {u"%3"_s, sentence.Detail}});
}

QString NameEvent(const EventEntry &event)
{
    return FormatDate(event.LastRun) + u"{A:9}"_s
        + EventSentence(event, (event.Program + u' ' + event.CommandLine).trimmed());
}

QString DamageText(const EventEntry &event)
{
    return u"Event %1 does not run: %2. Modify or delete it."_s.arg(QString::number(event.ID), event.Damage);
}

QString FormatDate(double date)
{
    return date > 0 ? QLocale().toString(Dates::ToDate(date), Dates::GeneralDateForm()) : QString();
}

QString FormatDateTimeNoSeconds(double moment)
{
    return FormatDate(moment) + u' ' + FormatTimeNoSeconds(moment);
}

std::optional<double> TextToTime(const QString &text)
{
    // Alone, midnight reads as 0 like a text that is no time. Behind a date the two differ.
    const double day = Dates::FromDate({2000, 1, 1});
    const double moment = CommonProcs::TextToDate(FormatDate(day) + u' ' + text);
    if (moment == 0 || text.trimmed().isEmpty())
        return std::nullopt;
    return moment - day;
}

QString MainProgramPath()
{
    return AppInfo::ProgramPath(AppInfo::MainProgramFile());
}

bool MainProgramPresent()
{
    return CommonProcs::FileExists(MainProgramPath());
}

bool IsMainProgram(const QString &program)
{
    return TextFunctions::SameText(CommonProcs::GetFileName(program), AppInfo::MainProgramFile());
}

QString LinkToolPath()
{
    return CommonProcs::PathJoin(AppInfo::LinkToolFolder(), AppInfo::LinkToolFileName());
}

bool RunsMissions(const EventEntry &event)
{
    return IsMainProgram(event.Program) || event.Program == LinkToolPath();
}

bool CanCreateLinkToolControl()
{
    return CommonProcs::FileExists(AppInfo::InProgramFolder(u"KVTkCtl.so"_s));
}

bool IsLinkToolAvailable()
{
    return CommonProcs::FileExists(LinkToolPath());
}
} // namespace ScheduleGlobal
