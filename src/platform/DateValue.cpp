#include "platform/DateValue.h"

#include <cmath>

namespace {
constexpr double MillisecondsADay = 24 * 60 * 60 * 1000;
const QDate DayZero(1899, 12, 30);
double g_clock = 0;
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
    if (days == 0)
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
    return DayZero.addDays(qint64(std::floor(days)));
}

double Dates::Now()
{
    return g_clock != 0 ? g_clock : FromDateTime(QDateTime::currentDateTime());
}

double Dates::Today()
{
    return std::floor(Now());
}

int Dates::SecondsBetween(double from, double to)
{
    return int(std::lround((to - from) * 86400));
}

void Dates::SetClockForTests(double now)
{
    g_clock = now;
}
