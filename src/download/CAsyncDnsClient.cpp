#include "download/CAsyncDnsClient.h"

#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/HostLookup.h"

#include <QHash>
#include <QJsonDocument>
#include <QJsonObject>
#include <QPointer>
#include <QProcess>

using namespace Qt::StringLiterals;

/// The running KVDnsCli, shared by all clients.
class CAsyncDnsClient::Server : public QObject {
public:
    using Answer = std::function<void(const HostLookup &)>;

    static std::shared_ptr<Server> Running();
    ~Server() override;
    void Ask(const QString &name, const Answer &answer);

private:
    Server();
    void ReadAnswers();
    void FailAll();

    QProcess m_process;
    QHash<int, Answer> m_waiting;
    int m_lastId = 0;
};

std::shared_ptr<CAsyncDnsClient::Server> CAsyncDnsClient::Server::Running()
{
    static std::weak_ptr<Server> running;
    std::shared_ptr<Server> server = running.lock();
    if (!server) {
        // Its last client may go inside an answer that it is giving.
        server.reset(new Server, [](Server *ended) { ended->deleteLater(); });
        running = server;
    }
    return server;
}

CAsyncDnsClient::Server::Server()
{
    m_process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    connect(&m_process, &QProcess::readyReadStandardOutput, this, &Server::ReadAnswers);
    connect(&m_process, &QProcess::errorOccurred, this, &Server::FailAll);
    connect(&m_process, &QProcess::finished, this, &Server::FailAll);
}

CAsyncDnsClient::Server::~Server()
{
    m_process.disconnect(this);
    m_process.kill(); // it keeps nothing, and may hang in a look-up
    m_process.waitForFinished();
}

void CAsyncDnsClient::Server::Ask(const QString &name, const Answer &answer)
{
    const QJsonObject request{{u"id"_s, ++m_lastId}, {u"lookup"_s, name}};
    m_waiting.insert(m_lastId, answer);
    if (m_process.state() == QProcess::NotRunning)
        m_process.start(AppInfo::ProgramPath(u"KVDnsCli"_s), QStringList());
    if (m_process.isOpen()) // else it could not start, and the answer is given
        m_process.write(QJsonDocument(request).toJson(QJsonDocument::Compact) + '\n');
}

void CAsyncDnsClient::Server::ReadAnswers()
{
    while (m_process.canReadLine()) {
        const QJsonObject line = QJsonDocument::fromJson(m_process.readLine()).object();
        const Answer answer = m_waiting.take(line[u"id"_s].toInt());
        if (answer)
            answer({line[u"address"_s].toString(), line[u"error"_s].toInt(), line[u"text"_s].toString()});
    }
}

void CAsyncDnsClient::Server::FailAll()
{
    for (const Answer &answer : std::exchange(m_waiting, {}))
        answer({{}, 11003, u"Nonrecoverable error occurred."_s});
}

CAsyncDnsClient::CAsyncDnsClient(QObject *parent)
    : QObject(parent)
{
}

CAsyncDnsClient::~CAsyncDnsClient() = default;

void CAsyncDnsClient::SetNotificationObject(IDnsNotify *oNotify)
{
    m_notify = oNotify;
    if (!oNotify)
        m_key.clear();
}

void CAsyncDnsClient::StartKeyedLookup(const QString &DomainName, const QVariant &Key)
{
    m_domainName = DomainName;
    m_key = Key;
    QMetaObject::invokeMethod(this, &CAsyncDnsClient::Ask, Qt::QueuedConnection);
}

void CAsyncDnsClient::Ask()
{
    if (!m_server)
        m_server = Server::Running();
    m_server->Ask(m_domainName,
                  [self = QPointer(this), name = m_domainName, key = m_key](const HostLookup &found) {
                      // Slots reuse their client: an answer for the host before must not reach the next.
                      if (self && self->m_domainName == name && self->m_key == key)
                          self->Report(found);
                  });
}

QString CAsyncDnsClient::LookupIPAddress(const QString &DomainName)
{
    const HostLookup found = LookUpHost(DomainName);
    Report(found);
    return found.Address;
}

void CAsyncDnsClient::Report(const HostLookup &found)
{
    const QPointer<CAsyncDnsClient> self(this);
    Handlers::Guard([&] {
        if (found.ErrorNumber != 0)
            emit DnsError(found.ErrorNumber, found.ErrorText);
        if (!self)
            return;
        if (m_notify)
            m_notify->Finished(found.Address, m_key);
        else if (found.ErrorNumber == 0)
            emit Finished(found.Address);
    });
}
