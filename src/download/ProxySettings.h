#pragma once

#include <QString>

class HttpXObject;

/// The proxy that the user's connection goes through, if any.
struct ProxySettings {
    static ProxySettings Read();
    void Write() const;
    /// Only a dedicated connection uses the proxy.
    bool IsUsed() const;
    void ApplyTo(HttpXObject &http) const;

    QString Server;
    int Port = 0;
    int Kind = 0; ///< a Proxy::ProxyKind
    QString User;
    QString Password;
    QString ConnectionPreference;
};
