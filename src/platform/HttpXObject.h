#pragma once

#include "platform/Proxy.h"

#include <QByteArray>
#include <QList>
#include <QObject>
#include <QString>
#include <QVariant>

#include <functional>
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
    QVariant Tag; ///< read back unchanged by the notifications
    QString Path; ///< path and query of the URL, for cookies
};

struct HttpResponse {
    QString StatusLine;
    HttpHeaders Headers;
    QByteArray Body; ///< as received, not expanded
    qint64 ContentLength = 0;

    int Status() const; ///< the number of the status line, 0 without one
    bool IsRedirect() const; ///< the page is at its Location
};

/// What an HttpXObject reports, always from the event loop: Connected and, on a new TLS
/// connection, CertificateInfo; HeadersDone; Progress while the body comes; Disconnected; Done
/// once; then StateChanged to 0. A handler may let events run: what belongs to the same request
/// waits until it returns.
class IHttpXComNotify {
public:
    virtual ~IHttpXComNotify() = default;
    virtual void StateChanged(HttpXObject *, int /*newState*/, int /*oldState*/) { }
    virtual void Done(HttpXObject *, const QString & /*method*/, HttpRequest &, HttpResponse &,
                      int /*errorCode*/, const QString & /*errorString*/)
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
    /// `certError` is 0 for a certificate that holds. Setting `cancel` ends the request with
    /// BadCertificate; clearing it does not save a refused one.
    virtual void CertificateInfo(HttpXObject *, const QString & /*method*/, HttpRequest &, HttpResponse &,
                                 const QString & /*subject*/, const QString & /*issuer*/,
                                 const QString & /*caSubject*/, const QString & /*caIssuer*/,
                                 int /*certError*/, bool & /*cancel*/)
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
        InvalidState = 20010, ///< thrown by Get and Post while a request runs
        ConnectionAborted = 10053,
        ConnectionTimedOut = 10060,
        ConnectionRefused = 10061,
        HostUnreachable = 10065,
        HostNotFound = 11001,
        ConnectionClosed = 21000, ///< the server ended the connection too early; the part received is kept
        BodyTooLarge = 21001,
        OtherError = 21002,
        BadCertificate = 30001,
    };
    enum RequestState { Idle = 0, Waiting = 1, Receiving = 2 };

    explicit HttpXObject(QObject *parent = nullptr);
    ~HttpXObject() override;

    /// Keeps the headers, and HostAddress as long as the host stays the same.
    void SetURL(const QString &address);
    /// Normalised: "http://a.test" reads back with its "/", blanks as "%20", user and password are gone.
    QString URL() const { return m_url; }
    QString Host() const { return m_host; }

    int Timeout = 60; ///< seconds without any byte, the connection included; 0 waits for ever
    qint64 MaximumBodySize = 64 * 1024 * 1024;
    int ProxyProtocol = Proxy::NoProxy;
    QString ProxyHost;
    int ProxyPort = 0;
    QString ProxyUser; ///< plain; only the proxy ever sees it
    QString ProxyPassword;
    QString HostAddress; ///< where to connect, unless a proxy does; all else stays as the URL says
    /// Does not use an old connection, where libcurl repeats by itself what gets no answer.
    bool OwnConnection = false;
    /// Or "HTTP/1.0"; or "HTTP/2", for servers that offer it over TLS.
    QString ProtocolVersion = QStringLiteral("HTTP/1.1");
    bool DebugMode = false;
    IHttpXComNotify *EventSink = nullptr;

    HttpRequest Request;
    HttpResponse Response;

    /// Start and return at once; throw RunTimeError while a request runs or for an
    /// address that is neither http nor https.
    void Get();
    void Post();
    /// Gets the page while events run, without other notifications, and returns LastError. A
    /// time limit ends the whole request, and so does `cancelled`, which is asked again and again.
    int GetAndWait(int limitMs = 0, const std::function<bool()> &cancelled = {});
    /// Ends the request; Done reports it as aborted.
    void Abort();
    /// Ends the request without any notification.
    void Close();

    int State() const { return m_state; }
    int LastError() const { return m_lastError; }
    QString LastErrorText() const { return m_lastErrorText; }

private:
    class Transfer;
    void Start(const QString &method);

    QString m_url; ///< empty unless it is one of http or https
    QString m_host;
    int m_state = Idle;
    int m_lastError = NoError;
    QString m_lastErrorText;
    std::unique_ptr<Transfer> m_transfer;
};
