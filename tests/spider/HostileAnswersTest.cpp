#include "download/CHttpClient.h"
#include "download/PageHead.h"
#include "engines/FormReader.h"
#include "platform/Localisation.h"
#include "platform/RunTimeError.h"
#include "reports/CReportsTemplateDOM.h"
#include "reports/CXmlDOMDocument.h"
#include "reports/ReportContext.h"
#include "spider/PageLinks.h"
#include "support/TestHome.h"
#include "support/WebServer.h"

#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>

#include <ctime>

using namespace Qt::StringLiterals;

namespace {
using Reader = void (*)(const QString &text);

void ReadForm(const QString &text)
{
    const auto form = FormReader::Find(text, {}, Qt::CaseInsensitive);
    QVERIFY(!form || form->Fields.size() < 3);
}

void ReadHead(const QString &text)
{
    QCOMPARE(PageHead::Read(text).Keywords, QString());
}

void ReadCharset(const QString &text)
{
    QCOMPARE(Localisation::PageCharset(text), QString());
}

void ReadLinks(const QString &text)
{
    qsizetype size = 0;
    for (const QString &link : PageLinks(text.toLatin1(), u"http://a.example/"_s))
        size += link.size();
    QVERIFY(size < 1'000'000);
}

void ReadXml(const QString &text)
{
    CXmlDOMDocument document;
    document.LoadXML(text);
    QVERIFY(!document.DocumentElement());
}

void ReadTemplate(const QString &text)
{
    CReportsTemplateDOMDocument document;
    QVERIFY_THROWS_EXCEPTION(RunTimeError, document.LoadTemplate(text));
}

void ReadListing(const QString &text)
{
    QVERIFY(ReportHtml::Listing(text).size() < 3 * text.size());
}
} // namespace
Q_DECLARE_METATYPE(Reader)

/// What strangers' servers send cannot hold the program or use it up.
class HostileAnswersTest : public QObject {
    Q_OBJECT

private slots:
    void Texts_data();
    void Texts();
    void EndlessHeadersBehindTheBody();
    void CancelEndsARequest();

private:
    TestHome m_home;
};

void HostileAnswersTest::Texts_data()
{
    QTest::addColumn<Reader>("read");
    QTest::addColumn<QString>("text");
    QTest::newRow("meta tags without end") << &ReadCharset << u"<meta "_s.repeated(200'000);
    QTest::newRow("the same, ended once") << &ReadCharset << u"<meta "_s.repeated(200'000) + u'>';
    QTest::newRow("meta tags that say nothing") << &ReadCharset << u"<meta>"_s.repeated(200'000);
    QTest::newRow("keywords sought") << &ReadHead << u"<meta name=x>"_s.repeated(100'000);
    QTest::newRow("forms without end") << &ReadForm << u"<form "_s.repeated(200'000);
    QTest::newRow("fields without end")
        << &ReadForm << u"<form action=x>"_s + u"<input "_s.repeated(200'000) + u'>';
    QTest::newRow("listing that closes what is not open")
        << &ReadListing << u"<b>"_s.repeated(150'000) + u"</a>"_s.repeated(150'000);
    QTest::newRow("long base") << &ReadLinks
                               << u"<base href=\"http://a.example/%1/\">"_s.arg(u"x"_s.repeated(100'000))
            + u"<a href=\"b.htm\">"_s.repeated(10'000);
    QTest::newRow("nested elements") << &ReadXml << u"<a>"_s.repeated(300'000);
    QTest::newRow("nested conditions")
        << &ReadTemplate << u"<!--TemplateBeginIf condition=\"a\" value=\"True\"-->"_s.repeated(100'000);
}

void HostileAnswersTest::Texts()
{
    QFETCH(Reader, read);
    QFETCH(QString, text);
    const std::clock_t start = std::clock();
    read(text);
    QVERIFY((std::clock() - start) / CLOCKS_PER_SEC < 3);
}

void HostileAnswersTest::EndlessHeadersBehindTheBody()
{
    QTcpServer server;
    QVERIFY(server.listen(QHostAddress::LocalHost));
    connect(&server, &QTcpServer::newConnection, this, [&server] {
        QTcpSocket *const socket = server.nextPendingConnection();
        connect(socket, &QTcpSocket::bytesWritten, socket,
                [socket] { socket->write(QByteArray("X-Line: more\r\n").repeated(1000)); });
        socket->write("HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n0\r\n");
    });
    HttpXObject http;
    http.SetURL(u"http://127.0.0.1:%1/"_s.arg(server.serverPort()));
    QCOMPARE(http.GetAndWait(30'000), int(HttpXObject::BodyTooLarge));
}

void HostileAnswersTest::CancelEndsARequest()
{
    WebServer server;
    WebAnswer answer("late");
    answer.DelayMs = 60'000;
    server.Answer(u"/"_s, answer);
    int asked = 0;
    CHttpClient client;
    client.Cancelled = [&asked] { return ++asked == 3; };
    QVERIFY(!client.DownloadFinalPage(server.Url()));
    QCOMPARE(asked, 3);
}

QTEST_GUILESS_MAIN(HostileAnswersTest)
#include "HostileAnswersTest.moc"
