#pragma once

#include <QString>

#include <functional>
#include <memory>

/// A signal between the suite's programs: the creator waits, another one sets it. A wait
/// that was answered takes the signal away.
class NamedEvent {
public:
    NamedEvent();
    ~NamedEvent();
    Q_DISABLE_COPY_MOVE(NamedEvent)

    /// False when another program has it. A creator that does not wait is told which process set it.
    bool Create(const QString &name, const std::function<void(qint64 process)> &whenSet = {});
    /// False when nobody has created it.
    bool Open(const QString &name);
    bool Set();
    void Reset();
    /// Lets events run meanwhile; False when the time is over. Below 0 waits without end.
    bool Wait(int milliseconds);
    bool IsSet() const;
    void Close();

private:
    struct Private;
    std::shared_ptr<Private> d;
};
