#pragma once

#include <QObject>
#include <QVariant>

#include <memory>

struct HostLookup;

/// Receives what a CAsyncDnsClient finds out.
class IDnsNotify {
public:
    virtual ~IDnsNotify() = default;
    /// The address is empty when the host was not found.
    virtual void Finished(const QString &sIPAddress, const QVariant &Key) = 0;
};

/// Looks up host names in a program of its own, KVDnsCli, so that nobody waits for the
/// name service. The program runs as long as there is a client that has used it.
class CAsyncDnsClient : public QObject {
    Q_OBJECT
public:
    explicit CAsyncDnsClient(QObject *parent = nullptr);
    ~CAsyncDnsClient() override;

    /// Without one the signal Finished tells the address. Null also forgets the key.
    void SetNotificationObject(IDnsNotify *oNotify);
    /// Return at once; the answer comes from the event loop. A look-up of another name or
    /// under another key takes the place of one that is not answered yet.
    void StartLookup(const QString &DomainName) { StartKeyedLookup(DomainName, {}); }
    void StartKeyedLookup(const QString &DomainName, const QVariant &Key);
    /// Waits for the name service; reports in the same way and also returns the address.
    QString LookupIPAddress(const QString &DomainName);

signals:
    void Finished(const QString &sIPAddress);
    void DnsError(int ErrorNumber, const QString &ErrorString);

private:
    class Server;
    void Ask();
    void Report(const HostLookup &found);

    std::shared_ptr<Server> m_server;
    IDnsNotify *m_notify = nullptr;
    QString m_domainName;
    QVariant m_key;
};
