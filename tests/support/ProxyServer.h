#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <memory>

/// A proxy on 127.0.0.1 that speaks HTTP (with CONNECT), SOCKS 4 and SOCKS 5, whichever the
/// client begins with, and records what passes. Every host leads to 127.0.0.1 at the port
/// asked for, so tests can use names that do not exist.
class ProxyServer {
public:
    struct Passage {
        QByteArray Kind; ///< "HTTP", "CONNECT", "SOCKS4" or "SOCKS5"
        QByteArray Target; ///< "host:port", as the client named it
        QByteArray User; ///< of the proxy login, empty without one
        QByteArray Password;
    };

    ProxyServer();
    ~ProxyServer();
    Q_DISABLE_COPY_MOVE(ProxyServer)

    int Port() const;
    QList<Passage> Passages() const;

private:
    struct Private;
    std::unique_ptr<Private> d;
};
