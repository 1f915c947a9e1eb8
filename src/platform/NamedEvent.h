#pragma once

#include <QString>

#include <memory>

/// A signal between the suite's programs: the creator waits, another one sets it.
class NamedEvent {
public:
    NamedEvent();
    ~NamedEvent();

    bool Create(const QString &name);
    /// False when nobody has created it.
    bool Open(const QString &name);
    bool Set();
    void Reset();
    /// Lets events run meanwhile; False when the time is over.
    bool Wait(int milliseconds);
    bool IsSet() const;
    void Close();

private:
    struct Private;
    std::unique_ptr<Private> d;
};
