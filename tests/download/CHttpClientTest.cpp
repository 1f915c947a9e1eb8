#include "download/CHttpClient.h"
#include "platform/CommonProcs.h"
#include "platform/RunTimeError.h"
#include "platform/TextCipher.h"
#include "support/ProxyServer.h"
#include "support/TestHome.h"
#include "support/WebServer.h"

#include <QTest>

using namespace Qt::StringLiterals;

class CHttpClientTest : public QObject {
    Q_OBJECT

private slots:
    void cleanup() { CommonProcs::SetConnectionSetting(u"ProxyServer"_s, {}); }
    void ReadsPages_data();
    void ReadsPages();
    void SendsCredentials_data();
    void SendsCredentials();
    void Fails();
    void UsesTheProxy();

private:
    TestHome m_home;
};

void CHttpClientTest::ReadsPages_data()
{
    QTest::addColumn<int>("coding");
    QTest::addColumn<QByteArray>("type");
    QTest::addColumn<QByteArray>("body");
    QTest::newRow("plain") << int(WebAnswer::Plain) << QByteArray("text/html") << QByteArray("caf\xe9");
    QTest::newRow("gzip") << int(WebAnswer::Gzip) << QByteArray("text/html; charset=utf-8")
                          << QByteArray("caf\xc3\xa9");
    QTest::newRow("deflate") << int(WebAnswer::Deflate) << QByteArray("text/html") << QByteArray("caf\xe9");
    QTest::newRow("raw deflate") << int(WebAnswer::RawDeflate) << QByteArray("text/html")
                                 << QByteArray("caf\xe9");
}

void CHttpClientTest::ReadsPages()
{
    QFETCH(int, coding);
    QFETCH(QByteArray, type);
    QFETCH(QByteArray, body);
    WebServer server;
    WebAnswer answer(body, type);
    answer.Coding = WebAnswer::BodyCoding(coding);
    answer.Chunked = true;
    server.Answer(u"/page"_s, answer);
    CHttpClient client;
    QCOMPARE(client.DownloadWebpage(server.Url(u"/page"_s), false), u"café"_s);
    QCOMPARE(client.ServerResponse.Status(), 200);
    QCOMPARE(client.NormalizedURL, server.Url(u"/page"_s));
    QVERIFY(!server.Requests().first().Header("User-Agent").isEmpty());
    QVERIFY(!server.Requests().first().Header("Referer").isEmpty());
    client.DownloadWebpage(server.Url(u"/page"_s), true, true);
    QVERIFY(server.Requests().last().Header("Referer").isNull());
}

void CHttpClientTest::SendsCredentials_data()
{
    QTest::addColumn<QString>("host");
    QTest::addColumn<QByteArray>("authorization");
    QTest::newRow("www") << "me:secret@www.localhost"
                         << "Basic " + QByteArray("me:secret").toBase64();
    QTest::newRow("other") << "me:secret@localhost" << QByteArray();
}

void CHttpClientTest::SendsCredentials()
{
    QFETCH(QString, host);
    WebServer server;
    server.Answer(u"/"_s, "x");
    CHttpClient client;
    client.DownloadWebpage(server.Url(u"/"_s, host), true);
    QCOMPARE(server.Requests().size(), 1);
    const WebRequest request = server.Requests().first();
    QTEST(request.Header("Authorization"), "authorization");
    QVERIFY(!request.Header("Referer").contains("secret"));
}

void CHttpClientTest::Fails()
{
    WebServer server;
    WebAnswer answer("0123456789");
    answer.DelayMs = 60'000;
    server.Answer(u"/slow"_s, answer);
    answer.DelayMs = 0;
    answer.CutAfter =
        int(qstrlen("HTTP/1.1 200 OK\r\nContent-Type: text/html\r\nContent-Length: 10\r\n\r\n")) + 4;
    server.Answer(u"/cut"_s, answer);
    CHttpClient client;
    client.timeout = 1;
    QCOMPARE(client.DownloadWebpage(server.Url(u"/cut"_s), false), "0123"_L1);
    QCOMPARE(client.DownloadWebpage(server.Url(u"/slow"_s), true), QString());
    for (const QString &address : {server.Url(u"/slow"_s), u"file:///etc/hostname"_s}) {
        try {
            client.DownloadWebpage(address, false);
            QFAIL("No error");
        } catch (const RunTimeError &error) {
            QCOMPARE(unsigned(error.Number), 0x800405DCu);
        }
    }
}

void CHttpClientTest::UsesTheProxy()
{
    WebServer server;
    server.Answer(u"/"_s, "x");
    ProxyServer proxy;
    const QString secret = TextCipher::EncryptPassword(u"secret"_s);
    CommonProcs::SetConnectionSetting(u"ProxyServer"_s, u"127.0.0.1"_s);
    CommonProcs::SetConnectionSetting(u"HTTPPort"_s, QString::number(proxy.Port()));
    CommonProcs::SetConnectionSetting(u"ProxyUserName"_s, u"me"_s);
    CommonProcs::SetConnectionSetting(u"ProxyUserPassword"_s, secret);

    CommonProcs::SetConnectionSetting(u"ConnectionPreference"_s, u"DIALUP"_s);
    QCOMPARE(CHttpClient().DownloadWebpage(server.Url(), false), "x"_L1);
    QCOMPARE(proxy.Passages().size(), 0);

    CommonProcs::SetConnectionSetting(u"ConnectionPreference"_s, u"DEDICATED"_s);
    QCOMPARE(CHttpClient().DownloadWebpage(server.Url(), false), "x"_L1);
    QCOMPARE(proxy.Passages().size(), 1);
    QCOMPARE(proxy.Passages().first().Password, "secret");
    QVERIFY(server.Requests().last().Header("Proxy-Authorization").isNull());
}

QTEST_GUILESS_MAIN(CHttpClientTest)
#include "CHttpClientTest.moc"
