#pragma once

#include <QString>

#include <optional>

/// An event's first start, as the user types it.
struct StartEntry {
    QString Time;
    QString Month;
    QString Day;
    QString Year;

    static StartEntry Of(double moment);
    /// Makes the best of any texts: what is missing is taken from the present.
    double Value() const;

    enum Field { TimeField, MonthField, DayField, YearField };
    struct Fault {
        QString Text;
        QString Title;
        Field Where;
    };
    /// The first that it has.
    std::optional<Fault> Check() const;
};
