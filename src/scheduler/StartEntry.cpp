#include "scheduler/StartEntry.h"

#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "scheduler/ScheduleGlobal.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using TextFunctions::IsNumeric;
using TextFunctions::LeadingInt;

namespace {
bool IsFromOneTo(const QString &text, int highest)
{
    return IsNumeric(text) && LeadingInt(text) >= 1 && LeadingInt(text) <= highest;
}

QString TimeFault(const QString &time)
{
    if (time.isEmpty())
        return GetLocalizedText(11306, u"You must enter a valid time. Please correct and try again."_s);
    if (CommonProcs::TextToDate(time) >= 1)
        return GetLocalizedText(
            11305,
            u"%1 is not a valid time.  It must not contain any date parts, just the time. "
            "Please correct and try again."_s,
            {{u"%1"_s, time}});
    return GetLocalizedText(11303, u"%1 is not a valid time. Please correct and try again."_s,
                            {{u"%1"_s, time}});
}
} // namespace

StartEntry StartEntry::Of(double moment)
{
    const QDate date = Dates::ToDate(moment);
    return {ScheduleGlobal::FormatTimeNoSeconds(moment), QString::number(date.month()),
            QString::number(date.day()), QString::number(date.year())};
}

double StartEntry::Value() const
{
    const auto numberOr = [](const QString &text, int present) {
        return LeadingInt(text) >= 1 ? LeadingInt(text) : present;
    };
    const QDate today = Dates::ToDate(Dates::Today());
    const int year = numberOr(Year, today.year());
    const QDate date = QDate(year < 100 ? 2000 + year : year, 1, 1)
                           .addMonths(numberOr(Month, today.month()) - 1)
                           .addDays(numberOr(Day, today.day()) - 1);
    const double otherTime = Time.isEmpty() ? 0 : Dates::Now() - Dates::Today();
    return Dates::FromDate(date) + ScheduleGlobal::TextToTime(Time).value_or(otherTime);
}

std::optional<StartEntry::Fault> StartEntry::Check() const
{
    if (!ScheduleGlobal::TextToTime(Time))
        return Fault{TimeFault(Time), GetLocalizedText(11304, u"Invalid Time"_s), TimeField};

    const QString title = GetLocalizedText(11308, u"Invalid Date"_s);
    if (!IsFromOneTo(Month, 12))
        return Fault{
            GetLocalizedText(11307,
                             u"The specified month is invalid. You must specify a value between 1 and 12."_s),
            title, MonthField};
    const QString year = Year.trimmed().size() == 2 ? u"20"_s + Year.trimmed() : Year.trimmed();
    if (year.size() != 4 || !IsFromOneTo(year, 9999))
        return Fault{
            GetLocalizedText(11309,
                             u"The year must be either 2 or 4 characters. Please correct and try again."_s),
            title, YearField};
    const int days = QDate(LeadingInt(year), LeadingInt(Month), 1).daysInMonth();
    if (!IsFromOneTo(Day, days))
        return Fault{GetLocalizedText(11310, u"The day must be between 1 and %1 for the specified month."_s,
                                      {{u"%1"_s, QString::number(days)}}),
                     title, DayField};
    return std::nullopt;
}
