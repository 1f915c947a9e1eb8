#pragma once

#include "platform/NamedEvent.h"
#include "platform/Questions.h"

#include <QObject>
#include <QProcess>

struct EventEntry;

/// Starts the programs of events and writes into the run log what becomes of them. It neither waits
/// nor shows anything.
class EventRunner : public QObject {
    Q_OBJECT
public:
    struct Result {
        enum { Started, ProgramMissing, NotStarted } Outcome = Started;
        /// For a user who asked for this run; the log has them already.
        QList<Questions::Box> Faults;
    };
    Result runEvent(const EventEntry &event);
    /// One of the suite's own programs works on an event. Other programs are not waited for.
    bool RunInProgress() const { return m_awaited != nullptr; }

    static void LogDamage(const EventEntry &event);
    /// About a run that an earlier scheduler waited for, if it has ended without a word.
    void TellLostRun() const;

signals:
    void RunEnded();

private:
    void Await(QProcess *program, const EventEntry &event);
    void EndRun();

    QProcess *m_awaited = nullptr;
    NamedEvent m_runEnded;
};
