#pragma once

#include <QProcess>

/// A program that the scheduler starts and watches. It goes on when the scheduler ends.
class ChildProgram : public QProcess {
public:
    explicit ChildProgram(QObject *parent = nullptr)
        : QProcess(parent)
    {
        // Pipes would end with the scheduler.
        setProcessChannelMode(ForwardedChannels);
        setStandardInputFile(nullDevice());
    }
    ~ChildProgram() override
    {
        blockSignals(true);
        setProcessState(NotRunning); // or QProcess kills it
    }

    bool Start(const QString &program, const QStringList &arguments)
    {
        start(program, arguments);
        return waitForStarted();
    }
};
