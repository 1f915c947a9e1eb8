#pragma once

#include <QDateTime>
#include <QObject>

#include <optional>

/// Writes how long named steps take to the timer log, if the settings ask for it.
class Q_DECL_EXPORT LLAppTimer : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString Details MEMBER Details)
public:
    QString Details;

    Q_INVOKABLE void StartTimer(const QString &step);
    Q_INVOKABLE void StopTimer(const QString &details = {}, bool record = false);

    /// Both around the work. A step that fails gets no line.
    template <class Work> void Time(const QString &step, const QString &details, Work work)
    {
        StartTimer(step);
        work();
        StopTimer(details, true);
    }

private:
    QDateTime m_start;
    QString m_step;
    std::optional<bool> m_switchedOn;
};
