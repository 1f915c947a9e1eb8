/*
 * Runs a small proxy in a thread of its own and notes each request that passes. The server makes
 * one Tunnel for each client; the first byte decides the protocol, and the matching reader
 * collects login, host and port. All readers end in Open, which records the passage, connects to
 * the local port and from then on lets bytes flow both ways. The list of passages is shared
 * between the proxy's thread and the test, so a mutex guards it.
 */
#include "support/ProxyServer.h"

#include <QHostAddress>
#include <QMutex>
#include <QTcpServer>
#include <QTcpSocket>
#include <QThread>
#include <QUrl>
#include <QtEndian>

namespace {

using Record = std::function<void(const ProxyServer::Passage &)>;

/// One client: reads what it asks for, then passes bytes on in both directions.
class Tunnel : public QObject {
public:
    // The client is the parent, so the tunnel and its target socket go when the client is deleted
    // after its disconnection.
    Tunnel(QTcpSocket *client, const Record &record)
        : QObject(client)
        , m_client(client)
        , m_record(record)
    {
        connect(client, &QTcpSocket::readyRead, this, &Tunnel::Read);
        connect(client, &QTcpSocket::disconnected, client, &QObject::deleteLater);
    }

private:
    void Read()
    {
        // Bytes gather here until a reader has a full request; a reader that lacks some returns
        // and is called again with more. Once there is a target, nothing is interpreted any
        // longer.
        m_received += m_client->readAll();
        if (m_target)
            m_target->write(std::exchange(m_received, {}));
        else if (m_received.startsWith('\x05'))
            ReadSocks5();
        else if (m_received.startsWith('\x04'))
            ReadSocks4();
        else
            ReadHttp();
    }

    void ReadHttp()
    {
        const qsizetype headEnd = m_received.indexOf("\r\n\r\n");
        if (headEnd < 0)
            return;
        QList<QByteArray> lines = m_received.first(headEnd).split('\n');
        for (const QByteArray &line : lines) {
            // The prefix has 27 characters, and the base64 text of the login follows it.
            if (line.toLower().startsWith("proxy-authorization: basic "))
                TakeLogin(QByteArray::fromBase64(line.mid(27).trimmed()));
        }
        const QList<QByteArray> words = lines.first().trimmed().split(' ');
        if (words.value(0) == "CONNECT") {
            // What is left after the head already belongs to the tunnelled stream, and Open sends
            // it on first.
            m_received.remove(0, headEnd + 4);
            const QByteArray target = words.value(1);
            Open("CONNECT", target, target.mid(target.lastIndexOf(':') + 1).toUShort(),
                 "HTTP/1.1 200 Connection established\r\nVia: test\r\n\r\n");
            return;
        }
        // The site gets its own request: path only, without the proxy's lines, one for each connection.
        const QUrl url = QUrl::fromEncoded(words.value(1));
        lines.removeIf([](const QByteArray &line) { return line.toLower().startsWith("proxy-"); });
        lines[0] =
            words.value(0) + ' ' + url.toEncoded(QUrl::RemoveScheme | QUrl::RemoveAuthority) + " HTTP/1.1\r";
        // Later bytes pass through unchanged, so a second request on this connection would not be
        // rewritten.
        lines.insert(1, "Connection: close\r");
        // The split left a carriage return on the inner lines, hence the one at the end of both
        // new lines. The rest from headEnd brings the blank line and the body.
        m_received = lines.join('\n') + m_received.mid(headEnd);
        const auto port = quint16(url.port(80));
        Open("HTTP", url.host().toUtf8() + ':' + QByteArray::number(port), port, {});
    }

    void TakeLogin(const QByteArray &login)
    {
        // For "ann:pw" the colon is at 3, which gives "ann" and "pw". Without a colon the user is
        // empty and the whole text becomes the password.
        m_passage.User = login.first(qMax(login.indexOf(':'), 0));
        m_passage.Password = login.mid(login.indexOf(':') + 1);
    }

    void ReadSocks4()
    {
        // The user name starts at byte 8 and ends with a zero. Finding that zero also shows that
        // the port at byte 2 and the address at byte 4 have arrived.
        const qsizetype userEnd = m_received.indexOf('\0', 8);
        if (userEnd < 0)
            return;
        const auto port = qFromBigEndian<quint16>(m_received.constData() + 2);
        const auto address = qFromBigEndian<quint32>(m_received.constData() + 4);
        m_passage.User = m_received.mid(8, userEnd - 8);
        m_received.remove(0, userEnd + 1);
        Open("SOCKS4", QHostAddress(address).toString().toUtf8() + ':' + QByteArray::number(port), port,
             QByteArray::fromHex("005a000000000000"));
    }

    void ReadSocks5()
    {
        if (!m_greeted) {
            // Byte 1 counts the login methods that follow: 05 02 00 02 is complete with four bytes
            // and offers method 2, a name with a password.
            if (m_received.size() < 2 || m_received.size() < 2 + m_received.at(1))
                return;
            const bool login = m_received.mid(2, m_received.at(1)).contains('\x02');
            m_client->write(login ? "\x05\x02" : QByteArray("\x05\x00", 2));
            m_received.clear();
            m_greeted = true;
            if (login) {
                // The login message does not begin with 5, so Read would take it for HTTP; another
                // slot receives it.
                disconnect(m_client, &QTcpSocket::readyRead, this, nullptr);
                connect(m_client, &QTcpSocket::readyRead, this, &Tunnel::ReadSocks5Login);
            }
            return;
        }
        if (m_received.size() < 5)
            return;
        // Type 3 is a host name with its length in byte 4. For "a.example" the length is 9, the
        // port stands at byte 14 and the request takes 16 bytes.
        const bool named = m_received.at(3) == 3;
        const int hostLength = named ? m_received.at(4) : 4;
        const int hostStart = named ? 5 : 4;
        if (m_received.size() < hostStart + hostLength + 2)
            return;
        const QByteArray host = named
            ? m_received.mid(hostStart, hostLength)
            : QHostAddress(qFromBigEndian<quint32>(m_received.constData() + 4)).toString().toUtf8();
        const auto port = qFromBigEndian<quint16>(m_received.constData() + hostStart + hostLength);
        m_received.remove(0, hostStart + hostLength + 2);
        Open("SOCKS5", host + ':' + QByteArray::number(port), port,
             QByteArray::fromHex("05000001000000000000"));
    }

    void ReadSocks5Login()
    {
        const QByteArray login = m_client->readAll();
        // In 01 03 "ann" 02 "pw" the name starts at 2 and the password at 6, behind its own length
        // byte.
        m_passage.User = login.mid(2, login.at(1));
        m_passage.Password = login.mid(3 + login.at(1));
        m_client->write(QByteArray("\x01\x00", 2));
        disconnect(m_client, &QTcpSocket::readyRead, this, nullptr);
        connect(m_client, &QTcpSocket::readyRead, this, &Tunnel::Read);
    }

    void Open(const QByteArray &kind, const QByteArray &target, quint16 port, const QByteArray &consent)
    {
        m_passage.Kind = kind;
        m_passage.Target = target;
        // Recorded before the connection is tried, so a target that refuses is listed too.
        m_record(m_passage);
        m_target = new QTcpSocket(this);
        connect(m_target, &QTcpSocket::readyRead, this, [this] { m_client->write(m_target->readAll()); });
        connect(m_target, &QTcpSocket::disconnected, m_client, &QTcpSocket::disconnectFromHost);
        connect(m_target, &QTcpSocket::errorOccurred, m_client, &QTcpSocket::disconnectFromHost);
        m_target->connectToHost(QHostAddress(QHostAddress::LocalHost), port);
        // The consent goes out before anything from the target can be relayed. It is empty for
        // plain HTTP, where the site's own answer is the reply.
        m_client->write(consent);
        // The socket is already connecting and keeps these bytes until it is connected.
        m_target->write(std::exchange(m_received, {}));
    }

    QTcpSocket *m_client;
    QTcpSocket *m_target = nullptr;
    Record m_record;
    QByteArray m_received;
    ProxyServer::Passage m_passage;
    bool m_greeted = false;
};

} // namespace

struct ProxyServer::Private {
    mutable QMutex Mutex;
    QList<Passage> Passages;
    QThread Thread;
    QTcpServer *Server = new QTcpServer;
    int Port = 0;
};

ProxyServer::ProxyServer()
    : d(std::make_unique<Private>())
{
    // The bare pointer stays valid because the destructor waits for the thread before the private
    // data goes.
    const auto record = [data = d.get()](const Passage &passage) {
        const QMutexLocker locker(&data->Mutex);
        data->Passages.append(passage);
    };
    QTcpServer *const server = d->Server;
    // With the server as context, the handler runs in the thread that the server is moved to.
    QObject::connect(server, &QTcpServer::newConnection, server, [server, record] {
        while (QTcpSocket *const client = server->nextPendingConnection())
            new Tunnel(client, record);
    });
    if (!server->listen(QHostAddress::LocalHost))
        qFatal("The test proxy cannot listen");
    // Stored before the thread starts and not changed afterwards, so Port needs no lock.
    d->Port = server->serverPort();
    server->moveToThread(&d->Thread);
    QObject::connect(&d->Thread, &QThread::finished, server, &QObject::deleteLater);
    d->Thread.start();
}

ProxyServer::~ProxyServer()
{
    d->Thread.quit();
    d->Thread.wait();
}

int ProxyServer::Port() const
{
    return d->Port;
}

QList<ProxyServer::Passage> ProxyServer::Passages() const
{
    const QMutexLocker locker(&d->Mutex);
    return d->Passages;
}
