#pragma once

#include "scheduler/EventStore.h"

#include <optional>

/// The run that the scheduler waits for, remembered in the file of events: a log-out ends both, and
/// the run log would say "Started" for ever.
struct AwaitedRun {
    EventEntry Event; ///< as far as the log needs it
    qint64 Process = 0;
    double Started = 0;

    void Remember() const;
    static void Forget();
    static std::optional<AwaitedRun> Remembered();

    bool GoesOn() const;
    /// Whether the run log tells how it went.
    bool HasToldItsEnd() const;
};
