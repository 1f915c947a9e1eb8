#pragma once

#include <QByteArray>
#include <QObject>
#include <QString>

#include <functional>
#include <memory>

/// Requests between the suite's programs on this computer, open to the same user only.
/// A name belongs to whoever holds its lock file, so it is also the test whether
/// another copy of a program runs.
class LocalServer : public QObject {
    Q_OBJECT
public:
    /// Answers a request, at once or later, through `reply`. The caller gets null when the
    /// last copy of `reply` is gone unused.
    using Reply = std::function<void(const QByteArray &)>;
    using Handler = std::function<void(const QByteArray &request, const Reply &reply)>;

    explicit LocalServer(QObject *parent = nullptr);
    ~LocalServer() override;

    /// False when another living program owns the name.
    bool Listen(const QString &name, const Handler &handler);
    void Close();

private:
    struct Private;
    std::unique_ptr<Private> d;
};

namespace LocalRequests {
/// Sends and waits for the answer while other events run, input of the user excepted.
/// Null after the time limit or when nobody listens.
QByteArray Call(const QString &name, const QByteArray &request, int timeoutMs = 5000);
/// Sends without waiting for an answer; False when nobody listens.
bool Send(const QString &name, const QByteArray &request);
bool IsServed(const QString &name);
} // namespace LocalRequests
