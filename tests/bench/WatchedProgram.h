#pragma once

#include "platform/AppInfo.h"
#include "support/WholeFiles.h"

#include <QProcess>

#include <ctime>

/// One of our programs, running for as long as this object lives, and what it has used so far.
/// Its windows are drawn offscreen unless QT_QPA_PLATFORM says otherwise.
class WatchedProgram {
public:
    explicit WatchedProgram(const QString &name, const QStringList &arguments = {})
    {
        if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM"))
            qputenv("QT_QPA_PLATFORM", "offscreen");
        m_process.start(AppInfo::ProgramPath(name), arguments);
        if (!m_process.waitForStarted())
            qFatal("%s does not start", qPrintable(name));
    }
    ~WatchedProgram()
    {
        m_process.kill();
        m_process.waitForFinished();
    }

    double ProcessorMilliseconds() const
    {
        clockid_t clock = 0;
        timespec used{};
        if (clock_getcpuclockid(pid_t(m_process.processId()), &clock) != 0
            || clock_gettime(clock, &used) != 0)
            Ended();
        return double(used.tv_sec) * 1e3 + double(used.tv_nsec) / 1e6;
    }

    /// "VmRSS" for the resident memory, "VmHWM" for the most that it has been.
    double Megabytes(QByteArrayView item) const
    {
        const QByteArray status = ReadAll(QStringLiteral("/proc/%1/status").arg(m_process.processId()));
        const QList<QByteArray> words = status.simplified().split(' ');
        const qsizetype at = words.indexOf(item.toByteArray() + ':');
        if (at < 0)
            Ended();
        return words.at(at + 1).toDouble() * 1024 / 1e6;
    }

private:
    void Ended() const { qFatal("%s has ended", qPrintable(m_process.program())); }

    QProcess m_process;
};
