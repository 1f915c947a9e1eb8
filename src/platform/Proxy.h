#pragma once

#include <QString>

/// The proxy through which a request goes.
struct Proxy {
    /// As the settings number them.
    enum ProxyKind { NoProxy = 0, Socks4 = 1, Socks5 = 2, StandardProxy = 3 };

    int Kind = NoProxy;
    QString Host{};
    int Port = 0;
    QString User{}; ///< plain; only the proxy ever sees it
    QString Password{};
};
