#pragma once

#include <QString>

/// An option of the main program that takes two numbers, and the keys in which an event keeps it.
struct PairToken {
    QString Word;
    QString OnKey;
    QString FirstKey;
    QString SecondKey;
    QString UsualFirst = {};
    QString UsualSecond = {};
};

namespace ScheduleGlobal {
const PairToken &SlowSearch();
const PairToken &SlowSubmit();
/// Whether new events wait between searches and between submissions. The user is asked once, and
/// may have the answer applied to all stored events of the main program.
bool GetDefaultToPolite();
} // namespace ScheduleGlobal
