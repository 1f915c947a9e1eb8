#include "platform/LocalRequests.h"

#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/FileLock.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QFile>
#include <QLocalServer>
#include <QLocalSocket>
#include <QUuid>

#include <sys/socket.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {

QString LockPath(const QString &name)
{
    return AppInfo::ProgramFolder() + u'/' + name + ".lock"_L1;
}

/// The service's name and a hash of the program folder.
QString UsualSocketName(const QString &name)
{
    const QByteArray folder =
        QCryptographicHash::hash(AppInfo::ProgramFolder().toUtf8(), QCryptographicHash::Sha256).toHex();
    return name + u'-' + QString::fromLatin1(folder.first(16));
}

/// The lock file tells of another one.
QString SocketName(const QString &name)
{
    QFile lock(LockPath(name));
    const QString other = lock.open(QIODevice::ReadOnly) ? QString::fromLatin1(lock.readAll()) : QString();
    return other.isEmpty() ? UsualSocketName(name) : other;
}

/// For a service whose usual name another user's program has taken.
QString NewSocketName(const QString &name)
{
    const QByteArray socket = (name + u'-').toLatin1() + QUuid::createUuid().toByteArray(QUuid::Id128);
    QFile lock(LockPath(name));
    const bool isTold =
        lock.open(QIODevice::WriteOnly | QIODevice::Unbuffered) && lock.write(socket) == socket.size();
    return isTold ? QString::fromLatin1(socket) : QString();
}

/// The socket has no file whose rights would keep other users out, so both ends ask.
bool IsOwnUser(const QLocalSocket &socket)
{
    ucred peer = {};
    socklen_t length = sizeof peer;
    return getsockopt(int(socket.socketDescriptor()), SOL_SOCKET, SO_PEERCRED, &peer, &length) == 0
        && peer.uid == geteuid();
}

void Write(QLocalSocket &socket, const QByteArray &message)
{
    QDataStream stream(&socket);
    stream << (message.isNull() ? QByteArray("") : message);
}

/// False until the message is there as a whole.
bool Read(QLocalSocket &socket, QByteArray &message)
{
    QDataStream stream(&socket);
    stream.startTransaction();
    stream >> message;
    return stream.commitTransaction();
}

bool Connect(QLocalSocket &socket, const QString &name)
{
    socket.setSocketOptions(QLocalSocket::AbstractNamespaceOption);
    socket.connectToServer(SocketName(name));
    return socket.waitForConnected(1000) && IsOwnUser(socket);
}

/// The handler runs from the event loop, where it may do anything, even end its server.
void Serve(LocalServer *server, QLocalSocket *socket, const LocalServer::Handler &handler)
{
    QByteArray request;
    if (!Read(*socket, request))
        return;
    socket->disconnectFromServer();
    QMetaObject::invokeMethod(
        server, [handler, request] { Handlers::Guard([&] { handler(request); }); }, Qt::QueuedConnection);
}

} // namespace

struct LocalServer::Private {
    FileLock Lock;
    QLocalServer Server;
    Handler OnRequest;
};

LocalServer::LocalServer(QObject *parent)
    : QObject(parent)
    , d(std::make_unique<Private>())
{
    d->Server.setSocketOptions(QLocalServer::AbstractNamespaceOption);
    connect(&d->Server, &QLocalServer::newConnection, this, [this] {
        while (QLocalSocket *const socket = d->Server.nextPendingConnection()) {
            connect(socket, &QLocalSocket::disconnected, socket, &QObject::deleteLater);
            if (!IsOwnUser(*socket)) {
                socket->abort();
                continue;
            }
            connect(socket, &QLocalSocket::readyRead, this,
                    [this, socket] { Serve(this, socket, d->OnRequest); });
            if (socket->bytesAvailable() > 0)
                Serve(this, socket, d->OnRequest);
        }
    });
}

LocalServer::~LocalServer() = default;

bool LocalServer::Listen(const QString &name, const Handler &handler)
{
    Close();
    if (!d->Lock.Take(LockPath(name)))
        return false;
    QFile::resize(LockPath(name), 0); // one that was killed has left it
    d->OnRequest = handler;
    if (d->Server.listen(UsualSocketName(name)) || d->Server.listen(NewSocketName(name)))
        return true;
    d->Lock.Release();
    return false;
}

void LocalServer::Close()
{
    d->Server.close();
    d->Lock.Release();
}

bool LocalRequests::Send(const QString &name, const QByteArray &request)
{
    QLocalSocket socket;
    if (!Connect(socket, name))
        return false;
    Write(socket, request);
    while (socket.bytesToWrite() > 0) {
        if (!socket.waitForBytesWritten(1000))
            return false;
    }
    return true;
}

bool LocalRequests::IsServed(const QString &name)
{
    QLocalSocket socket;
    return Connect(socket, name);
}
