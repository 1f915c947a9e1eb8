#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

#include <functional>
#include <memory>
#include <utility>

using WebHeaders = QList<std::pair<QByteArray, QByteArray>>;

/// What a WebServer was asked.
struct WebRequest {
    QByteArray Method;
    QByteArray Target; ///< as sent: path and query
    QString Path; ///< decoded, without the query
    WebHeaders Headers;
    QByteArray Body;
    qint64 Time = 0; ///< milliseconds since the epoch, when the request was complete

    /// The first header of that name in any letter case; null without one.
    QByteArray Header(const QByteArray &name) const;
    /// A decoded value of the query ("+" is a blank); empty without one.
    QString Query(const QString &name) const;
};

/// What a WebServer answers. Length and coding headers are added where needed.
struct WebAnswer {
    enum BodyCoding { Plain, Gzip, Deflate, RawDeflate };

    WebAnswer() = default;
    WebAnswer(const char *body)
        : WebAnswer(QByteArray(body))
    {
    }
    WebAnswer(const QByteArray &body, const QByteArray &contentType = "text/html");
    static WebAnswer OfStatus(int status, const WebHeaders &headers = {}, const QByteArray &body = {});
    static WebAnswer Redirect(const QByteArray &location, int status = 302);

    int Status = 200;
    WebHeaders Headers;
    QByteArray Body;
    BodyCoding Coding = Plain;
    bool Chunked = false;
    int DelayMs = 0; ///< before the first byte
    qint64 CutAfter = -1; ///< ends the connection after so many bytes, headers included; 0 answers nothing
    bool Endless = false; ///< repeats the body until the client leaves
};

/// A scripted web server on 127.0.0.1. It runs in a thread of its own, so it also
/// serves a test that waits without an event loop.
///
///     WebServer server;
///     server.Answer(u"/page"_s, "<html>hello</html>");
///     server.Answer(u"/search"_s, [](const WebRequest &request) {
///         return WebAnswer(request.Query(u"q"_s).toUtf8());
///     });
///     client.Get(server.Url(u"/search?q=tea"_s));
///     QCOMPARE(server.Requests().size(), 1);
///
/// A path without an answer of its own gets that of "*", else status 404. Handlers run
/// in the server's thread. For https pass WebServer::Tls and let SSL_CERT_FILE name
/// CertificateFile(); the certificate holds for localhost, 127.0.0.1, shop.test, engine.test
/// and their subdomains.
class WebServer {
public:
    using Handler = std::function<WebAnswer(const WebRequest &)>;
    enum Transport { Tcp, Tls };

    explicit WebServer(Transport transport = Tcp);
    ~WebServer();
    Q_DISABLE_COPY_MOVE(WebServer)

    int Port() const;
    QString Url(const QString &target = QStringLiteral("/"),
                const QString &host = QStringLiteral("127.0.0.1")) const;
    QString CertificateFile() const;

    void Answer(const QString &path, const WebAnswer &answer);
    void Answer(const QString &path, const Handler &handler);

    QList<WebRequest> Requests() const;
    /// Those for one path, in order.
    QList<WebRequest> Requests(const QString &path) const;
    void ForgetRequests();
    int ConnectionCount() const; ///< connections accepted since the start

private:
    struct Private;
    std::unique_ptr<Private> d;
};
