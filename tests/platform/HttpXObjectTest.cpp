#include "platform/HttpXObject.h"
#include "platform/RunTimeError.h"
#include "support/ProxyServer.h"
#include "support/TestCertificate.h"
#include "support/WebServer.h"

#include <QFile>
#include <QPointer>
#include <QSslKey>
#include <QSslServer>
#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {

/// Writes down what an object reports, and does what the test wants done meanwhile.
class Recorder : public IHttpXComNotify {
public:
    QStringList Calls;
    int DoneCount = 0;
    int ErrorCode = -1;
    QString CertificateSubject;
    bool RefusesCertificates = false;
    std::function<void()> OnHeadersDone;
    std::function<void()> OnIdle;

    void StateChanged(HttpXObject *object, int newState, int) override
    {
        Calls.append(u"State %1"_s.arg(newState));
        QCOMPARE(object->State(), newState);
        if (newState == HttpXObject::Idle && OnIdle)
            OnIdle();
    }
    void Connected(HttpXObject *) override { Calls.append(u"Connected"_s); }
    void Disconnected(HttpXObject *) override { Calls.append(u"Disconnected"_s); }
    void HeadersDone(HttpXObject *, const QString &method, HttpRequest &, HttpResponse &response) override
    {
        Calls.append(u"HeadersDone %1 %2"_s.arg(method, response.StatusLine));
        if (OnHeadersDone)
            OnHeadersDone();
    }
    void Progress(HttpXObject *, const QString &, HttpRequest &, HttpResponse &, qint64, qint64) override
    {
        if (Calls.last() != "Progress"_L1)
            Calls.append(u"Progress"_s);
    }
    void CertificateInfo(HttpXObject *, const QString &, HttpRequest &, HttpResponse &,
                         const QString &subject, const QString &, const QString &, const QString &, int,
                         bool &cancel) override
    {
        CertificateSubject = subject;
        cancel = cancel || RefusesCertificates;
    }
    void Done(HttpXObject *, const QString &, HttpRequest &, HttpResponse &, int errorCode,
              const QString &) override
    {
        Calls.append(u"Done %1"_s.arg(errorCode));
        ErrorCode = errorCode;
        ++DoneCount;
    }
};

} // namespace

class HttpXObjectTest : public QObject {
    Q_OBJECT

private slots:
    void init()
    {
        qunsetenv("SSL_CERT_FILE");
        qputenv("http_proxy", "http://127.0.0.1:1"); // the program's own settings decide
    }

    void ReportsInOrder();
    void Address_data();
    void Address();
    void Failures_data();
    void Failures();
    void SendsWhatItIsGiven();
    void ChecksCertificates();
    void SpeaksHttp2_data();
    void SpeaksHttp2();
    void Proxies_data();
    void Proxies();
    void MayBeDroppedByItsHandler();
    void HandlerMayLetEventsRun();
    void ReusesConnections();
};

void HttpXObjectTest::ReportsInOrder()
{
    WebServer server;
    server.Answer(u"/"_s, "hello");
    Recorder recorder;
    HttpXObject object;
    object.EventSink = &recorder;
    object.SetURL(server.Url());
    object.Request.Tag = 7;
    object.Get();
    QVERIFY_THROWS_EXCEPTION(RunTimeError, object.Get());
    QVERIFY(recorder.Calls.isEmpty());
    QTRY_COMPARE(object.State(), int(HttpXObject::Idle));
    QCOMPARE(recorder.Calls,
             (QStringList{u"State 1"_s, u"Connected"_s, u"State 2"_s, u"HeadersDone GET HTTP/1.1 200 OK"_s,
                          u"Progress"_s, u"Disconnected"_s, u"Done 0"_s, u"State 0"_s}));
    QCOMPARE(object.Response.Body, "hello");
    QCOMPARE(object.Response.Headers.Item(u"content-TYPE"_s), "text/html"_L1);
    QVERIFY_THROWS_EXCEPTION(RunTimeError, object.Response.Headers.Item(u"Location"_s));
    QCOMPARE(object.Request.Tag, 7);
}

void HttpXObjectTest::Address_data()
{
    QTest::addColumn<QString>("address");
    QTest::addColumn<QString>("expected");
    QTest::addColumn<QString>("path");
    QTest::newRow("host alone") << "http://a.test"
                                << "http://a.test/"
                                << "/";
    QTest::newRow("blanks") << "http://a.test/x y?q=two words"
                            << "http://a.test/x%20y?q=two%20words"
                            << "/x%20y?q=two%20words";
    QTest::newRow("no scheme") << "a.test/x"
                               << "http://a.test/x"
                               << "/x";
    QTest::newRow("password") << "http://me:secret@a.test/"
                              << "http://a.test/"
                              << "/";
    QTest::newRow("not English") << QString::fromUtf8("http://müller.example:8080/x")
                                 << "http://xn--mller-kva.example:8080/x"
                                 << "/x";
    QTest::newRow("file") << "file:///etc/passwd"
                          << ""
                          << "";
    QTest::newRow("none") << " "
                          << ""
                          << "";
}

void HttpXObjectTest::Address()
{
    QFETCH(QString, address);
    HttpXObject object;
    object.SetURL(address);
    QTEST(object.URL(), "expected");
    QTEST(object.Request.Path, "path");
    if (object.URL().isEmpty())
        QVERIFY_THROWS_EXCEPTION(RunTimeError, object.Get());
}

void HttpXObjectTest::Failures_data()
{
    QTest::addColumn<QString>("path");
    QTest::addColumn<int>("error");
    QTest::addColumn<QByteArray>("body");
    QTest::newRow("refused") << "refused" << int(HttpXObject::ConnectionRefused) << QByteArray();
    QTest::newRow("unknown host") << "unknown" << int(HttpXObject::HostNotFound) << QByteArray();
    QTest::newRow("silent server") << "/silent" << int(HttpXObject::ConnectionTimedOut) << QByteArray();
    QTest::newRow("no answer") << "/nothing" << int(HttpXObject::ConnectionClosed) << QByteArray();
    QTest::newRow("cut") << "/cut" << int(HttpXObject::ConnectionClosed) << QByteArray("0123");
    QTest::newRow("endless") << "/endless" << int(HttpXObject::BodyTooLarge) << QByteArray();
}

void HttpXObjectTest::Failures()
{
    QFETCH(QString, path);
    WebServer server;
    WebAnswer answer = WebAnswer::OfStatus(200, {}, "0123456789");
    answer.DelayMs = 60'000;
    server.Answer(u"/silent"_s, answer);
    answer.DelayMs = 0;
    answer.CutAfter = 0;
    server.Answer(u"/nothing"_s, answer);
    answer.CutAfter = int(qstrlen("HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n")) + 4;
    server.Answer(u"/cut"_s, answer);
    answer.CutAfter = -1;
    answer.Endless = true;
    server.Answer(u"/endless"_s, answer);
    QTcpServer closed;
    closed.listen(QHostAddress::LocalHost);
    const QString refused = u"http://127.0.0.1:%1/"_s.arg(closed.serverPort());
    closed.close();

    Recorder recorder;
    HttpXObject object;
    object.EventSink = &recorder;
    object.Timeout = 1;
    object.MaximumBodySize = 100'000;
    object.SetURL(path == "refused"_L1       ? refused
                      : path == "unknown"_L1 ? u"http://no-such-host.invalid/"_s
                                             : server.Url(path));
    object.Get();
    QTRY_COMPARE_WITH_TIMEOUT(object.State(), int(HttpXObject::Idle), 15'000);
    QTEST(object.LastError(), "error");
    QCOMPARE(recorder.ErrorCode, object.LastError());
    QCOMPARE(recorder.DoneCount, 1);
    if (path != "/endless"_L1)
        QTEST(object.Response.Body, "body");
}

void HttpXObjectTest::SendsWhatItIsGiven()
{
    WebServer server;
    server.Answer(u"/form"_s, WebAnswer::Redirect("/elsewhere"));
    HttpXObject object;
    object.SetURL(server.Url(u"/form?a=1"_s, u"shop.test"_s));
    object.HostAddress = u"127.0.0.1"_s;
    object.Request.Headers.Add(u"Host"_s, u"shop.test"_s);
    object.Request.Headers.Add(u"X-Word"_s, u"one\r\nX-Other: two"_s);
    object.Request.Body = QByteArray(2'000'000, 'x');
    object.SetURL(server.Url(u"/form"_s, u"shop.test"_s));
    object.Post();
    QTRY_COMPARE(object.State(), int(HttpXObject::Idle));
    QCOMPARE(object.Response.Status(), 302);
    QCOMPARE(object.Response.Headers.Value(u"Location"_s), "/elsewhere"_L1);
    QCOMPARE(server.Requests().size(), 1);
    const WebRequest request = server.Requests().first();
    QCOMPARE(request.Method, "POST");
    QCOMPARE(request.Body.size(), 2'000'000);
    QCOMPARE(request.Header("Host"), "shop.test:" + QByteArray::number(server.Port()));
    QCOMPARE(request.Header("X-Word"), "one X-Other: two");
    QVERIFY(request.Header("Expect").isNull());
}

void HttpXObjectTest::ChecksCertificates()
{
    WebServer server(WebServer::Tls);
    server.Answer(u"/"_s, "secret");
    Recorder recorder;
    HttpXObject object;
    object.EventSink = &recorder;
    const auto fetch = [&](const QString &host) {
        object.SetURL(server.Url(u"/"_s, host));
        object.HostAddress = u"127.0.0.1"_s;
        object.Get();
        QTRY_COMPARE(object.State(), int(HttpXObject::Idle));
    };
    fetch(u"shop.test"_s);
    QCOMPARE(object.LastError(), int(HttpXObject::BadCertificate));
    QVERIFY(server.Requests().isEmpty());

    qputenv("SSL_CERT_FILE", server.CertificateFile().toUtf8());
    fetch(u"shop.test"_s);
    QCOMPARE(object.LastError(), 0);
    QCOMPARE(object.Response.Body, "secret");
    QVERIFY(recorder.CertificateSubject.contains("localhost"_L1));
    fetch(u"other.example"_s);
    QCOMPARE(object.LastError(), int(HttpXObject::BadCertificate));

    recorder.Calls.clear();
    recorder.RefusesCertificates = true;
    fetch(u"engine.test"_s);
    QCOMPARE(object.LastError(), int(HttpXObject::BadCertificate));
    QVERIFY(object.Response.Body.isEmpty());
    QVERIFY(recorder.Calls.filter(u"HeadersDone"_s).isEmpty());
}

void HttpXObjectTest::SpeaksHttp2_data()
{
    QTest::addColumn<QByteArray>("offered");
    QTest::addColumn<QByteArray>("answer");
    QTest::addColumn<int>("error");
    const QByteArray settings("\0\0\0\4\0\0\0\0\0", 9);
    // Status 200 is number 8 of the known headers.
    const QByteArray page("\0\0\1\1\4\0\0\0\1\x88\0\0\3\0\1\0\0\0\1tea", 22);
    // "Enhance your calm": what engines tell robots
    const QByteArray reset("\0\0\4\3\0\0\0\0\1\0\0\0\x0b", 13);
    QTest::newRow("HTTP/2") << QByteArray("h2") << settings + page << 0;
    QTest::newRow("refused") << QByteArray("h2") << settings + reset << int(HttpXObject::ConnectionClosed);
    QTest::newRow("HTTP/1.1 alone") << QByteArray("http/1.1")
                                    << QByteArray("HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\ntea") << 0;
}

void HttpXObjectTest::SpeaksHttp2()
{
    QFETCH(QByteArray, offered);
    QFETCH(QByteArray, answer);
    QFETCH(int, error);
    const QTemporaryDir folder;
    WriteTestCertificate(folder.filePath(u"certificate"_s), folder.filePath(u"key"_s));
    qputenv("SSL_CERT_FILE", folder.filePath(u"certificate"_s).toUtf8());
    QFile key(folder.filePath(u"key"_s));
    QVERIFY(key.open(QIODevice::ReadOnly));
    QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
    tls.setPrivateKey(QSslKey(&key, QSsl::Ec));
    tls.setLocalCertificateChain(QSslCertificate::fromPath(folder.filePath(u"certificate"_s)));
    tls.setPeerVerifyMode(QSslSocket::VerifyNone);
    tls.setAllowedNextProtocols({offered});
    QSslServer server;
    server.setSslConfiguration(tls);
    QVERIFY(server.listen(QHostAddress::LocalHost));
    connect(&server, &QTcpServer::pendingConnectionAvailable, this, [&server, &answer] {
        QTcpSocket *const socket = server.nextPendingConnection();
        connect(socket, &QTcpSocket::readyRead, socket, [socket, &answer, received = QByteArray()]() mutable {
            received += socket->readAll();
            // The request's line, or its frame of headers on stream 1.
            if (received.contains("GET /tea HTTP/1.1\r\n")
                || received.contains(QByteArray("\0\0\0\1\x82", 5)))
                socket->write(std::exchange(answer, {}));
        });
    });

    HttpXObject object;
    object.ProtocolVersion = u"HTTP/2"_s;
    object.SetURL(u"https://127.0.0.1:%1/tea"_s.arg(server.serverPort()));
    QCOMPARE(object.GetAndWait(10'000), error);
    if (error == 0) {
        QCOMPARE(object.Response.Status(), 200);
        QCOMPARE(object.Response.Body, "tea");
    }
}

void HttpXObjectTest::Proxies_data()
{
    QTest::addColumn<int>("kind");
    QTest::addColumn<bool>("encrypted");
    QTest::addColumn<QString>("host");
    QTest::addColumn<QByteArray>("passage");
    QTest::newRow("standard") << int(Proxy::StandardProxy) << false << "shop.test" << QByteArray("HTTP");
    QTest::newRow("standard, https") << int(Proxy::StandardProxy) << true << "shop.test"
                                     << QByteArray("CONNECT");
    QTest::newRow("SOCKS 5") << int(Proxy::Socks5) << true << "shop.test" << QByteArray("SOCKS5");
    QTest::newRow("SOCKS 4") << int(Proxy::Socks4) << false << "127.0.0.1" << QByteArray("SOCKS4");
}

void HttpXObjectTest::Proxies()
{
    QFETCH(int, kind);
    QFETCH(bool, encrypted);
    QFETCH(QString, host);
    WebServer server(encrypted ? WebServer::Tls : WebServer::Tcp);
    server.Answer(u"/page"_s, "through");
    qputenv("SSL_CERT_FILE", server.CertificateFile().toUtf8());
    ProxyServer proxy;
    Recorder recorder;
    HttpXObject object;
    object.EventSink = &recorder;
    object.ProxyProtocol = kind;
    object.ProxyHost = u"127.0.0.1"_s;
    object.ProxyPort = proxy.Port();
    object.ProxyUser = u"me"_s;
    object.ProxyPassword = u"pass:word"_s;
    object.SetURL(server.Url(u"/page"_s, host));
    object.Get();
    QTRY_COMPARE(object.State(), int(HttpXObject::Idle));
    QCOMPARE(object.LastErrorText(), QString());
    QCOMPARE(object.Response.Body, "through");
    QCOMPARE(recorder.Calls.filter(u"HeadersDone"_s), QStringList(u"HeadersDone GET HTTP/1.1 200 OK"_s));
    QCOMPARE(proxy.Passages().size(), 1);
    const ProxyServer::Passage passage = proxy.Passages().first();
    QTEST(passage.Kind, "passage");
    QCOMPARE(passage.Target, host.toUtf8() + ':' + QByteArray::number(server.Port()));
    QCOMPARE(passage.User, "me");
    if (kind != Proxy::Socks4)
        QCOMPARE(passage.Password, "pass:word");
    QVERIFY(server.Requests().first().Header("Proxy-Authorization").isNull());
}

void HttpXObjectTest::MayBeDroppedByItsHandler()
{
    WebServer server;
    server.Answer(u"/"_s, WebAnswer(QByteArray(500'000, 'x')));
    Recorder recorder;
    QPointer<HttpXObject> object = new HttpXObject;
    object->EventSink = &recorder;
    object->SetURL(server.Url());
    recorder.OnHeadersDone = [&] {
        object->EventSink = nullptr;
        object->Close();
        object->deleteLater();
        QTest::qWait(10); // the object goes while its own call still runs
    };
    object->Get();
    QTRY_VERIFY(!object);
    QCOMPARE(recorder.DoneCount, 0);
}

void HttpXObjectTest::HandlerMayLetEventsRun()
{
    WebServer server;
    server.Answer(u"/"_s, "x");
    Recorder recorder;
    HttpXObject object;
    object.EventSink = &recorder;
    object.SetURL(server.Url());
    recorder.OnHeadersDone = [&] {
        QTest::qWait(50);
        QCOMPARE(recorder.DoneCount, 0); // waits for this call to end
        recorder.OnHeadersDone = nullptr;
    };
    recorder.OnIdle = [&] {
        recorder.OnIdle = nullptr;
        object.Get();
        QTRY_COMPARE(recorder.DoneCount, 2); // the next request does not wait
    };
    object.Get();
    QTRY_COMPARE(recorder.DoneCount, 2);
    object.Get();
    object.Abort();
    QTRY_COMPARE(object.State(), int(HttpXObject::Idle));
    QCOMPARE(recorder.DoneCount, 3);
    QCOMPARE(recorder.ErrorCode, int(HttpXObject::ConnectionAborted));
}

void HttpXObjectTest::ReusesConnections()
{
    WebServer server;
    server.Answer(u"/"_s, WebAnswer(QByteArray(100'000, 'x')));
    for (int round = 0; round < 5; ++round) {
        HttpXObject object; // a new one each time: connections are the thread's
        object.SetURL(server.Url());
        object.Get();
        QTRY_COMPARE(object.State(), int(HttpXObject::Idle));
        QCOMPARE(object.Response.Body.size(), 100'000);
    }
    QCOMPARE(server.ConnectionCount(), 1);
}

QTEST_GUILESS_MAIN(HttpXObjectTest)
#include "HttpXObjectTest.moc"
