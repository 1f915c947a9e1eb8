#pragma once

#include <QByteArray>
#include <QList>
#include <QObject>
#include <QString>
#include <QVariant>

#include <memory>
#include <utility>

class HttpXObject;

/// The header lines of a request or an answer, in order. Names compare without regard to case.
class HttpHeaders {
public:
    void Clear() { m_lines.clear(); }
    void Add(const QString &name, const QString &value) { m_lines.append({name, value}); }
    int Count() const { return int(m_lines.size()); }
    bool Has(const QString &name) const;
    /// The value of the first line of that name; throws RunTimeError without one.
    QString Item(const QString &name) const;
    QString Value(const QString &name, const QString &defaultText = {}) const;
    QStringList Values(const QString &name) const;
    QString HeaderName(int index) const { return m_lines.at(index).first; }
    QString HeaderValue(int index) const { return m_lines.at(index).second; }

private:
    QList<std::pair<QString, QString>> m_lines;
};

struct HttpRequest {
    HttpHeaders Headers;
    QByteArray Body; ///< what Post sends
    QVariant Tag;    ///< read back unchanged by the notifications
    QString Path;    ///< path and query of the URL, for cookies
};

struct HttpResponse {
    QString StatusLine;
    HttpHeaders Headers;
    QByteArray Body; ///< as received, not expanded
    qint64 ContentLength = 0;

    int Status() const; ///< the number of the status line, 0 without one
};

/// What an HttpXObject reports, always from the event loop: HeadersDone, Progress while
/// the body comes, Done once, then StateChanged to 0.
class IHttpXComNotify {
public:
    virtual ~IHttpXComNotify() = default;
    virtual void StateChanged(HttpXObject *, int /*newState*/, int /*oldState*/) { }
    virtual void Done(HttpXObject *, const QString & /*method*/, HttpRequest &, HttpResponse &, int /*errorCode*/,
                      const QString & /*errorString*/)
    {
    }
    virtual void Debug(HttpXObject *, const QString & /*message*/) { }
    virtual void Connected(HttpXObject *) { }
    virtual void Disconnected(HttpXObject *) { }
    virtual void HeadersDone(HttpXObject *, const QString & /*method*/, HttpRequest &, HttpResponse &) { }
    virtual void Progress(HttpXObject *, const QString & /*method*/, HttpRequest &, HttpResponse &,
                          qint64 /*position*/, qint64 /*total*/)
    {
    }
    virtual void CertificateInfo(HttpXObject *, const QString & /*method*/, HttpRequest &, HttpResponse &,
                                 const QString & /*subject*/, const QString & /*issuer*/,
                                 const QString & /*caSubject*/, const QString & /*caIssuer*/, int /*certError*/,
                                 bool & /*cancel*/)
    {
    }
};

/// One HTTP or HTTPS request at a time, without redirects, cookies or expansion of its
/// own. It may be dropped with deleteLater from inside its notifications.
class HttpXObject : public QObject {
    Q_OBJECT
public:
    enum Error {
        NoError = 0,
        ConnectionTimedOut = 10060,
        ConnectionRefused = 10061,
        HostNotFound = 11001,
        ConnectionClosed = 21000, ///< the server ended the connection too early; the part received is kept
        BodyTooLarge = 21001,
        OtherError = 21002,
        BadCertificate = 30001,
    };
    enum ProxyKind { NoProxy = 0, Socks4 = 1, Socks5 = 2, StandardProxy = 3 };
    enum RequestState { Idle = 0, Connecting = 1, Sending = 2, Receiving = 3 };

    explicit HttpXObject(QObject *parent = nullptr);
    ~HttpXObject() override;

    void SetURL(const QString &address); ///< keeps headers and HostAddress
    QString URL() const;                 ///< normalised: "http://a.test" reads back with its "/"
    QString Host() const;

    int Timeout = 60; ///< seconds without any byte, and for the connection
    qint64 MaximumBodySize = 64 * 1024 * 1024;
    int ProxyProtocol = NoProxy;
    QString ProxyHost;
    int ProxyPort = 0;
    QString ProxyUser; ///< plain; only the proxy ever sees it
    QString ProxyPassword;
    QString HostAddress; ///< where to connect; name, certificate and Host line stay the URL's
    bool DebugMode = false;
    IHttpXComNotify *EventSink = nullptr;

    HttpRequest Request;
    HttpResponse Response;

    /// Start and return at once; throw RunTimeError while a request runs or for an
    /// address that is neither http nor https.
    void Get();
    void Post();
    /// Ends the request; Done reports it as closed.
    void Abort();
    /// Ends the request without any notification.
    void Close();

    int State() const;
    int LastError() const;
    QString LastErrorText() const;

private:
    class Transfer;
    std::unique_ptr<Transfer> m_transfer;
};
