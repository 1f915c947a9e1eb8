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
    using Handler = std::function<void(const QByteArray &request)>;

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
/// False when nobody listens.
bool Send(const QString &name, const QByteArray &request);
bool IsServed(const QString &name);
} // namespace LocalRequests
