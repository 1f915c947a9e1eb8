#include "platform/DateValue.h"

#include <climits>
#include <cmath>

namespace {
constexpr double MillisecondsADay = 24 * 60 * 60 * 1000;
const QDate DayZero(1899, 12, 30);
double g_clock = 0;

/// Damaged files hold anything.
bool IsDay(double days)
{
    constexpr double Farthest = 3'000'000; // some eight thousand years
    return std::abs(days) < Farthest;
}
} // namespace

double Dates::FromDateTime(const QDateTime &time)
{
    if (!time.isValid())
        return 0;
    const QDateTime local = time.toLocalTime();
    return FromDate(local.date()) + local.time().msecsSinceStartOfDay() / MillisecondsADay;
}

double Dates::FromDate(QDate date)
{
    return date.isValid() ? double(DayZero.daysTo(date)) : 0;
}

QDateTime Dates::ToDateTime(double days)
{
    if (days == 0 || !IsDay(days))
        return {};
    // Cutting the fraction off would show many full minutes as the minute before.
    const double milliseconds = std::round((days - std::floor(days)) * MillisecondsADay);
    const QDate date = ToDate(days);
    if (milliseconds >= MillisecondsADay)
        return QDateTime(date.addDays(1), QTime(0, 0));
    return QDateTime(date, QTime::fromMSecsSinceStartOfDay(int(milliseconds)));
}

QDate Dates::ToDate(double days)
{
    return IsDay(days) ? DayZero.addDays(qint64(std::floor(days))) : QDate();
}

double Dates::Now()
{
    if (g_clock != 0)
        return g_clock;
    // The time zone is read from its file each time it is asked for: once a second will do.
    struct Second {
        qint64 Number = -1;
        double Begin = 0;
    };
    static thread_local Second second;
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    if (const qint64 number = now / 1000; number != second.Number)
        second = {number, FromDateTime(QDateTime::fromSecsSinceEpoch(number))};
    return second.Begin + double(now % 1000) / MillisecondsADay;
}

double Dates::Today()
{
    return std::floor(Now());
}

int Dates::SecondsBetween(double from, double to)
{
    constexpr double SecondsADay = 86400;
    const double seconds = (to - from) * SecondsADay;
    return std::abs(seconds) < INT_MAX ? int(std::lround(seconds)) : 0;
}

void Dates::SetClockForTests(double now)
{
    g_clock = now;
}
