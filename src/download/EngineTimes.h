#pragma once

#include <QHash>
#include <QString>

/// What a run knows of an engine that it asks.
struct EngineState {
    double LastQuery = 0; ///< the delay counts from here; lies ahead while the engine is held back
    int Delay = 0; ///< seconds before the next request, drawn anew after each
    int MinimumDelay = 0;
    int MaximumDelay = 0;
    bool HeldBack = false; ///< rests, for its page limit or after refused connections
    int MaxPages = 0; ///< the page limit in force; 0 is none
    int ClosedErrors = 0;
};

/// Spaces the requests to each engine.
class EngineTimes {
public:
    void SetDelayRange(int minimum, int maximum);
    void Clear() { m_engines.clear(); }

    /// Records the time from which the engine's next delay counts. While the engine rests, an
    /// earlier time changes nothing.
    void SetEngineAccessTime(const QString &engine, double time);
    /// Whether the engine's delay has passed.
    bool IsReady(const QString &engine) const { return SecondsLeft(engine) <= 0; }
    int Delay(const QString &engine) const { return m_engines.value(engine).Delay; }
    qint64 SecondsLeft(const QString &engine) const;

    EngineState &operator[](const QString &engine) { return m_engines[engine]; }

    /// Whole seconds; the clock's fractions must not keep a wait from ending.
    static qint64 SecondsBetween(double from, double to);
    static double SecondsAfter(double time, double seconds) { return time + seconds / 86400; }

private:
    static int DrawDelay(const EngineState &engine);

    QHash<QString, EngineState> m_engines;
    int m_minimum = 0;
    int m_maximum = 0;
};
