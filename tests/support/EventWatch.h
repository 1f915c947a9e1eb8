#pragma once

#include <QElapsedTimer>
#include <QTimer>

/// Notes the longest time for which the event loop stood still.
class EventWatch {
public:
    EventWatch()
    {
        m_timer.callOnTimeout([this] { m_longest = qMax(m_longest, m_sinceTick.restart()); });
        m_sinceTick.start();
        m_timer.start(5);
    }
    /// In milliseconds since the start or the last call.
    qint64 TakeLongest() { return std::exchange(m_longest, 0); }

private:
    QTimer m_timer;
    QElapsedTimer m_sinceTick;
    qint64 m_longest = 0;
};
