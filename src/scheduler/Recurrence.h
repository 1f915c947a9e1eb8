#pragma once

#include <QString>

/// On which days an event runs. One number says it: a kind, with weekdays, an ordinal or a count of
/// weeks where the kind takes them. Files keep it as text, which is never translated.
namespace Recurrence {
enum Kind : qint32 {
    Daily = 0x1, ///< on its weekdays; on all without any
    Weekly = 0x2,
    Monthly = 0x4,
    BiMonthly = 0x8,
    Quarterly = 0x10,
    OneTime = 0x20,
    Every = 0x40, ///< one weekday: each week, or with an ordinal each month
    EveryNWeeks = 0x80,
};
inline constexpr qint32 AllKinds = 0xFF;
inline constexpr qint32 AllWeekdays = 0x7F00;
inline constexpr qint32 AllOrdinals = 0xF8000;

/// Weekdays count from 0 for Sunday, ordinals from 0 for the first to 4 for the last.
inline constexpr int Weekdays = 7;
inline constexpr int Ordinals = 5;
constexpr qint32 WeekdayBit(int weekday)
{
    return 0x100 << weekday;
}
constexpr qint32 OrdinalBit(int ordinal)
{
    return 0x8000 << ordinal;
}
int WeekdayOf(double date);
QString WeekdayName(int weekday);
QString OrdinalName(int ordinal);

inline constexpr int UsualWeeks = 6;
constexpr qint32 OfWeeks(int count)
{
    return count << 23 | EveryNWeeks;
}
constexpr int WeeksOf(qint32 frequency)
{
    return frequency >> 23 & 0xFF;
}

/// 0 for a text without a keyword. What it gives need not be valid.
qint32 CalculateFrequencyValue(const QString &text);
QString ToText(qint32 frequency);
bool IsValid(qint32 frequency);

/// The first run from today on, be its time of day past or not, that is not on the day of the last
/// run. A missed monthly or single run is answered with its past date; 0 when none is left.
double CalculateNextRunDate(qint32 frequency, double start, double lastRun);
/// The first day from `date` on that the recurrence can start with, at the same time of day.
double GetValidStartDate(qint32 frequency, double date);
bool IsLessOftenThanWeekly(qint32 frequency);
} // namespace Recurrence
