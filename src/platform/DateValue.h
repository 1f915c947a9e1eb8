#pragma once

#include <QDateTime>
#include <QMetaType>

/// A date inside a QVariant: days since 30 December 1899 in local time, the time
/// of day as fraction, 0 for none. Elsewhere such dates are plain doubles.
struct DateValue {
    double Days = 0;

    friend bool operator==(DateValue a, DateValue b) { return a.Days == b.Days; }
};
Q_DECLARE_METATYPE(DateValue)

namespace Dates {
double FromDateTime(const QDateTime &time); ///< 0 for an invalid time
double FromDate(QDate date); ///< 0 for an invalid one
QDateTime ToDateTime(double days); ///< local time; invalid for 0
QDate ToDate(double days); ///< the calendar day, that of 0 too
double Now();
double Today();
/// Whole seconds from one moment to another.
int SecondsBetween(double from, double to);
/// Stands in for the clock from now on; 0 brings the real one back.
void SetClockForTests(double now);
} // namespace Dates
