/*
 * Serves scripted answers over HTTP or HTTPS from a thread of its own. Listener accepts a client
 * and gives it a Connection, which gathers bytes until a request is complete, has Private::Respond
 * log it and find the handler, and sends the answer after its delay. The handlers and the request
 * log are shared with the test's thread and guarded by one mutex. All connections share the
 * server's thread, so a handler that blocks holds up the others too, whereas DelayMs does not.
 */
#include "support/WebServer.h"

#include "support/TestCertificate.h"

#include <QDateTime>
#include <QFile>
#include <QHash>
#include <QMutex>
#include <QSslConfiguration>
#include <QSslKey>
#include <QSslSocket>
#include <QTcpServer>
#include <QTemporaryDir>
#include <QThread>
#include <QTimer>
#include <QUrl>
#include <QUrlQuery>

#include <zlib.h>

using namespace Qt::StringLiterals;

namespace {

// Points into the given list, so the result must not outlive it. Null tells a missing header from
// an empty one.
const QByteArray *FindHeader(const WebHeaders &headers, const QByteArray &name)
{
    for (const auto &[each, value] : headers) {
        if (each.compare(name, Qt::CaseInsensitive) == 0)
            return &value;
    }
    return nullptr;
}

QByteArray Compress(const QByteArray &body, WebAnswer::BodyCoding coding)
{
    // zlib picks the wrapper by this number: 15 + 16 writes a gzip header, 15 a zlib header, and a
    // negative value none at all.
    const int windowBits = coding == WebAnswer::Gzip ? 15 + 16 : coding == WebAnswer::Deflate ? 15 : -15;
    z_stream stream = {};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, windowBits, 8, Z_DEFAULT_STRATEGY);
    // deflateBound gives the largest possible result, so a single deflate call with Z_FINISH is
    // enough; the surplus is cut off afterwards.
    QByteArray packed(qsizetype(deflateBound(&stream, uLong(body.size()))), Qt::Uninitialized);
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(body.data()));
    stream.avail_in = uInt(body.size());
    stream.next_out = reinterpret_cast<Bytef *>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.truncate(qsizetype(stream.total_out));
    deflateEnd(&stream);
    return packed;
}

QByteArray ReasonPhrase(int status)
{
    static const QHash<int, QByteArray> phrases = {
        {200, "OK"},
        {301, "Moved Permanently"},
        {302, "Found"},
        {304, "Not Modified"},
        {401, "Unauthorized"},
        {404, "Not Found"},
        {407, "Proxy Authentication Required"},
        {500, "Internal Server Error"},
        {503, "Service Unavailable"},
    };
    return phrases.value(status, "Status");
}

// Sizes are in hexadecimal: 5000 bytes go out as chunks of "1000" (4096) and "388" (904), then the
// closing "0". An empty body gives the closing chunk alone.
QByteArray InChunks(const QByteArray &body)
{
    constexpr qsizetype ChunkSize = 4096;
    QByteArray chunks;
    for (qsizetype at = 0; at < body.size(); at += ChunkSize) {
        const QByteArray chunk = body.mid(at, ChunkSize);
        chunks += QByteArray::number(chunk.size(), 16) + "\r\n" + chunk + "\r\n";
    }
    return chunks + "0\r\n\r\n";
}

QByteArray Written(const WebAnswer &answer, const QByteArray &method)
{
    const QByteArray body =
        answer.Coding == WebAnswer::Plain ? answer.Body : Compress(answer.Body, answer.Coding);
    QByteArray text =
        "HTTP/1.1 " + QByteArray::number(answer.Status) + ' ' + ReasonPhrase(answer.Status) + "\r\n";
    for (const auto &[name, value] : answer.Headers)
        text += name + ": " + value + "\r\n";
    // Deflate and RawDeflate announce the same coding, so a client has to find out for itself
    // whether there is a zlib header.
    if (answer.Coding != WebAnswer::Plain)
        text +=
            answer.Coding == WebAnswer::Gzip ? "Content-Encoding: gzip\r\n" : "Content-Encoding: deflate\r\n";
    // The length is that of the packed body. A Content-Length among the answer's own headers takes
    // precedence, even a false one, and an endless answer gets none.
    if (answer.Chunked)
        text += "Transfer-Encoding: chunked\r\n";
    else if (!answer.Endless && !FindHeader(answer.Headers, "Content-Length"))
        text += "Content-Length: " + QByteArray::number(body.size()) + "\r\n";
    text += "\r\n";
    // HEAD gets the headers that the body would have had, length included, but no body.
    if (method == "HEAD")
        return text;
    return text + (answer.Chunked ? InChunks(body) : body);
}

/// One client's connection; answers its requests one after the other.
class Connection : public QObject {
public:
    using Respond = std::function<WebAnswer(const WebRequest &)>;

    // As a child of the socket it goes when the socket does, which is after the disconnection.
    Connection(QTcpSocket *socket, const Respond &respond)
        : QObject(socket)
        , m_socket(socket)
        , m_respond(respond)
    {
        connect(socket, &QTcpSocket::readyRead, this, &Connection::Read);
        connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    }

private:
    void Read()
    {
        m_received += m_socket->readAll();
        AnswerNext();
    }

    // Takes up one request at a time. While m_answering is set, further requests stay in
    // m_received until Send calls this again, which keeps the answers in order.
    void AnswerNext()
    {
        WebRequest request;
        if (m_answering || !TakeRequest(request))
            return;
        m_answering = true;
        WebAnswer answer = m_respond(request);
        if (request.Header("Connection") == "close") // as ProxyServer asks
            answer.Headers.emplaceBack("Connection", "close");
        // The timer leaves the thread free for other connections during the delay, and with "this"
        // as context it is dropped if the connection goes first.
        QTimer::singleShot(answer.DelayMs, this,
                           [this, answer, method = request.Method] { Send(answer, method); });
    }

    // Takes a request off the front of m_received only when its head and body are there in full;
    // else it returns false and leaves the buffer as it is. With the blank line found at 40 and a
    // Content-Length of 5, it waits for 40 + 4 + 5 = 49 bytes.
    bool TakeRequest(WebRequest &request)
    {
        const qsizetype headEnd = m_received.indexOf("\r\n\r\n");
        if (headEnd < 0)
            return false;
        const QList<QByteArray> lines = m_received.first(headEnd).split('\n');
        for (const QByteArray &line : lines.sliced(1)) {
            const qsizetype colon = line.indexOf(':');
            // Trimming also removes the carriage return that the split at line feeds leaves. A
            // line without a colon gets an empty name.
            request.Headers.append({line.first(qMax(colon, 0)).trimmed(), line.mid(colon + 1).trimmed()});
        }
        // Zero without the header, so the request then ends with its head.
        const qsizetype length = request.Header("Content-Length").toLongLong();
        if (m_received.size() < headEnd + 4 + length)
            return false;
        const QList<QByteArray> words = lines.first().trimmed().split(' ');
        request.Method = words.value(0);
        request.Target = words.value(1);
        // The query is cut off before decoding, so that an encoded question mark stays part of the
        // path.
        request.Path = QUrl::fromPercentEncoding(request.Target.first(
            request.Target.contains('?') ? request.Target.indexOf('?') : request.Target.size()));
        request.Body = m_received.mid(headEnd + 4, length);
        request.Time = QDateTime::currentMSecsSinceEpoch();
        m_received.remove(0, headEnd + 4 + length);
        return true;
    }

    void Send(const WebAnswer &answer, const QByteArray &method)
    {
        const QByteArray text = Written(answer, method);
        // The bytes already written still go out before the connection closes. m_answering stays
        // set, so no further request is answered.
        if (answer.CutAfter >= 0) {
            m_socket->write(text.first(qMin(answer.CutAfter, text.size())));
            m_socket->disconnectFromHost();
            return;
        }
        m_socket->write(text);
        if (answer.Endless) {
            connect(m_socket, &QTcpSocket::bytesWritten, this, [this, body = answer.Body] {
                // Tops up the buffer to 256 KiB whenever some of it has gone out, instead of
                // piling up data without limit. The body must not be empty, since only its bytes
                // end this loop.
                while (m_socket->bytesToWrite() < 256 * 1024)
                    m_socket->write(body);
            });
            return;
        }
        m_answering = false;
        AnswerNext();
    }

    QTcpSocket *m_socket;
    Respond m_respond;
    QByteArray m_received;
    bool m_answering = false;
};

class Listener : public QTcpServer {
public:
    Listener(const QSslConfiguration *tls, const Connection::Respond &respond)
        : m_tls(tls)
        , m_respond(respond)
    {
    }

    // Atomic, as the server's thread counts and the test's thread reads it without the mutex.
    std::atomic<int> Accepted = 0;

protected:
    void incomingConnection(qintptr descriptor) override
    {
        ++Accepted;
        // Serves both transports: without startServerEncryption it acts as a plain TCP socket. The
        // listener owns it, so open connections go with the server.
        auto *const socket = new QSslSocket(this);
        socket->setSocketDescriptor(descriptor);
        socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
        new Connection(socket, m_respond);
        if (m_tls) {
            socket->setSslConfiguration(*m_tls);
            socket->startServerEncryption();
        }
    }

private:
    // Null for plain HTTP; else it points to Private::Tls, which must outlive the listener.
    const QSslConfiguration *m_tls;
    Connection::Respond m_respond;
};

} // namespace

QByteArray WebRequest::Header(const QByteArray &name) const
{
    const QByteArray *const value = FindHeader(Headers, name);
    return value ? *value : QByteArray();
}

QString WebRequest::Query(const QString &name) const
{
    QByteArray query = Target.mid(Target.indexOf('?') + 1);
    // QUrlQuery leaves "+" alone, so it is turned into an encoded blank first: "a+b" gives "a b",
    // while "a%2Bb" still gives "a+b".
    query.replace('+', "%20");
    return QUrlQuery(QString::fromUtf8(query)).queryItemValue(name, QUrl::FullyDecoded);
}

WebAnswer::WebAnswer(const QByteArray &body, const QByteArray &contentType)
    : Headers({{"Content-Type", contentType}})
    , Body(body)
{
}

WebAnswer WebAnswer::OfStatus(int status, const WebHeaders &headers, const QByteArray &body)
{
    WebAnswer answer;
    answer.Status = status;
    answer.Headers = headers;
    answer.Body = body;
    return answer;
}

WebAnswer WebAnswer::Redirect(const QByteArray &location, int status)
{
    return OfStatus(status, {{"Location", location}});
}

struct WebServer::Private {
    WebAnswer Respond(const WebRequest &request)
    {
        Handler handler;
        {
            // Held only for the log and the lookup. The handler is copied and runs unlocked, so it
            // may itself call Answer or Requests without a deadlock.
            const QMutexLocker locker(&Mutex);
            Requests.append(request);
            // The path's own handler, else that of "*", else an empty one, which leads to status
            // 404.
            handler = Handlers.value(request.Path, Handlers.value(u"*"_s));
        }
        return handler ? handler(request) : WebAnswer::OfStatus(404, {}, "Not here");
    }

    void MakeCertificate()
    {
        const QString keyFile = Folder.filePath(u"key.pem"_s);
        WriteTestCertificate(Folder.filePath(u"certificate.pem"_s), keyFile);
        QFile key(keyFile);
        if (!key.open(QIODevice::ReadOnly))
            qFatal("The test server has no key");
        // The key type must be the one that WriteTestCertificate generates, an elliptic curve key.
        Tls.setPrivateKey(QSslKey(&key, QSsl::Ec));
        Tls.setLocalCertificateChain(QSslCertificate::fromPath(Folder.filePath(u"certificate.pem"_s)));
        Tls.setPeerVerifyMode(QSslSocket::VerifyNone);
    }

    // Guards Handlers and Requests.
    mutable QMutex Mutex;
    QHash<QString, Handler> Handlers;
    QList<WebRequest> Requests;

    QTemporaryDir Folder;
    QSslConfiguration Tls = QSslConfiguration::defaultConfiguration();
    bool Encrypted = false;
    QThread Thread;
    Listener *Server = nullptr;
    int Port = 0;
};

WebServer::WebServer(Transport transport)
    : d(std::make_unique<Private>())
{
    d->Encrypted = transport == Tls;
    if (d->Encrypted)
        d->MakeCertificate();
    d->Server = new Listener(d->Encrypted ? &d->Tls : nullptr,
                             [data = d.get()](const WebRequest &request) { return data->Respond(request); });
    // Listening begins before the thread does, so the port is known and clients can connect as
    // soon as the constructor returns. The listener is moved while the calling thread still owns
    // it, as Qt demands.
    d->Server->setListenBacklogSize(256);
    if (!d->Server->listen(QHostAddress::LocalHost))
        qFatal("The test server cannot listen");
    d->Port = d->Server->serverPort();
    d->Server->moveToThread(&d->Thread);
    // Deferred deletions are still carried out when a thread finishes, so the listener and its
    // sockets are deleted in the thread they live in.
    QObject::connect(&d->Thread, &QThread::finished, d->Server, &QObject::deleteLater);
    d->Thread.start();
}

WebServer::~WebServer()
{
    // Waits for the thread before d is destroyed, because handlers and connections use it until
    // then.
    d->Thread.quit();
    d->Thread.wait();
}

int WebServer::Port() const
{
    return d->Port;
}

QString WebServer::Url(const QString &target, const QString &host) const
{
    // The target is filled in last, else an escape in it such as "%20" would be taken for a place
    // marker.
    return u"%1://%2:%3%4"_s.arg(d->Encrypted ? u"https"_s : u"http"_s, host).arg(d->Port).arg(target);
}

QString WebServer::CertificateFile() const
{
    return d->Folder.filePath(u"certificate.pem"_s);
}

void WebServer::Answer(const QString &path, const WebAnswer &answer)
{
    Answer(path, [answer](const WebRequest &) { return answer; });
}

void WebServer::Answer(const QString &path, const Handler &handler)
{
    const QMutexLocker locker(&d->Mutex);
    d->Handlers.insert(path, handler);
}

QList<WebRequest> WebServer::Requests() const
{
    const QMutexLocker locker(&d->Mutex);
    return d->Requests;
}

QList<WebRequest> WebServer::Requests(const QString &path) const
{
    QList<WebRequest> found = Requests();
    found.removeIf([&path](const WebRequest &request) { return request.Path != path; });
    return found;
}

void WebServer::ForgetRequests()
{
    const QMutexLocker locker(&d->Mutex);
    d->Requests.clear();
}

int WebServer::ConnectionCount() const
{
    return d->Server->Accepted;
}
