/*
 * Checks downloads, the proxy form and the test of the line against a local web server, and with a
 * local proxy where the way taken matters. The settings file is the state that the tests share
 * with the tested code: init deletes it, the tests fill it through the form or with Write(), and
 * the download and connection code reads it back. What happened is then judged by the requests and
 * passages that the two servers noted. Modal forms need their handler in place before the call
 * that opens them.
 */
#include "connection/DedicatedLine.h"
#include "connection/DownloadFile.h"
#include "connection/windows/Connection.h"
#include "connection/windows/RASEntryForm.h"
#include "download/CHttpClient.h"
#include "missions/MissionFile.h"
#include "platform/Questions.h"
#include "platform/SettingsFile.h"
#include "support/Controls.h"
#include "support/ProxyServer.h"
#include "support/TestHome.h"
#include "support/WebServer.h"
#include "support/WholeFiles.h"

#include <QComboBox>
#include <QLineEdit>
#include <QProcess>

using namespace Qt::StringLiterals;

namespace {
// Typing goes through key events, not setText, so the boxes receive the port as a user would enter
// it. Only the port and the kind vary; the user "ann" and the password "sesame" are looked for
// again by the tests.
void EnterProxy(RASEntryForm &dialog, int kind, const QString &port)
{
    Find<QComboBox>(dialog, u"cboProxyType"_s)->setCurrentIndex(kind);
    for (const auto &[box, text] : {std::pair{u"txtProxyServer"_s, u"127.0.0.1"_s},
                                    {u"txtHTTPPort"_s, port},
                                    {u"txtProxyUserName"_s, u"ann"_s},
                                    {u"txtProxyUserPassword"_s, u"sesame"_s}}) {
        // Selected text is replaced by the first key. Without this a second call on the same form
        // would append, and "80x" would stay in front of the real port.
        Find<QLineEdit>(dialog, box)->selectAll();
        QTest::keyClicks(Find(dialog, box), text);
    }
}
} // namespace

class ConnectionTest : public QObject {
    Q_OBJECT

private slots:
    void init()
    {
        QFile::remove(AppInfo::SettingsFile());
        // The server outlives the single test, so its list must be emptied for the counts and the
        // first() calls to concern this test only.
        m_server.ForgetRequests();
        m_server.Answer(u"/"_s, "home");
        // Set anew each time, because FailedTestOffersTheSettingsOnce changes this answer.
        m_server.Answer(u"/down"_s, WebAnswer::OfStatus(503));
        // Takes away questions left by an earlier test, so that value(0) is the first one of the
        // current test.
        Questions::TakeAsked();
    }

    // The column "file" is what the disk must hold afterwards. "old" means that the earlier
    // content was left alone.
    void Download_data()
    {
        QTest::addColumn<WebAnswer>("answer");
        QTest::addColumn<int>("limit");
        QTest::addColumn<QByteArray>("file");
        const auto page = [](auto change) {
            WebAnswer answer("new page");
            change(answer);
            return answer;
        };
        QTest::newRow("gzip") << page([](WebAnswer &a) { a.Coding = WebAnswer::Gzip; }) << 0 << "new page"_ba;
        // The body of an error page is stored as well, although the result also reports a problem.
        QTest::newRow("not found") << WebAnswer::OfStatus(404, {}, "gone") << 0 << "gone"_ba;
        // The redirect is not followed: its own body "moved" is stored, not the "home" that "/"
        // would give.
        QTest::newRow("redirect") << WebAnswer::OfStatus(302, {{"Location", "/"}}, "moved") << 0
                                  << "moved"_ba;
        // "new page" has 8 bytes and is sent again and again. A limit of 11 therefore leaves one
        // whole copy and the 3 bytes "new" of the next.
        QTest::newRow("endless") << page([](WebAnswer &a) { a.Endless = true; }) << 11 << "new pagenew"_ba;
        // The header promises gzip but the body is none, so unpacking fails and the old file has
        // to survive.
        QTest::newRow("damaged") << WebAnswer::OfStatus(200, {{"Content-Encoding", "gzip"}}, "no") << 0
                                 << "old"_ba;
        // Half of the 2000 bytes arrive before the connection ends; such a part must not replace
        // the old file.
        WebAnswer cut(QByteArray(2000, 'x'));
        cut.CutAfter = 1000;
        QTest::newRow("broken off") << cut << 0 << "old"_ba;
    }

    void Download()
    {
        QFETCH(WebAnswer, answer);
        QFETCH(int, limit);
        QFETCH(QByteArray, file);
        const QString path = m_home.File(u"page.htm"_s);
        // Gives every row an earlier file, by which a download that stored nothing can be
        // recognised.
        WriteAll(path, "old");
        m_server.Answer(u"/page"_s, answer);
        const DownloadedFile result = DownloadFile({.URL = m_server.Url(u"/page"_s),
                                                    .LocalFile = path,
                                                    .EmulateNetscape = true,
                                                    .SizeLimit = limit});
        QCOMPARE(ReadAll(path), file);
        QCOMPARE(result.Stored, file != "old");
        // Stored and Problem are separate: the 404 row is stored and has a problem, the 302 row is
        // stored and has none, and the damaged row is not stored and has one.
        QCOMPARE(result.Problem.isEmpty(), result.Stored && answer.Status < 400);
        QCOMPARE(result.AbortedForSize, limit > 0);
        QCOMPARE(result.Response.Status(), answer.Status);
        QVERIFY(m_server.Requests().first().Header("User-Agent").startsWith("Mozilla"));
    }

    // The answer would take 60 seconds and the timeout is set to 600, so only the cancellation can
    // end this download soon. It turns true once the server has noted a request, which makes sure
    // that there is one to examine.
    void PostAndCancel()
    {
        WebAnswer late("late");
        late.DelayMs = 60'000;
        m_server.Answer(u"/late"_s, late);
        QVERIFY(!DownloadFile({.URL = m_server.Url(u"/late"_s),
                               .LocalFile = m_home.File(u"late.htm"_s),
                               .Timeout = 600,
                               .Body = "a=1",
                               .Cancelled = [this] { return !m_server.Requests().isEmpty(); }})
                     .Stored);
        QCOMPARE(m_server.Requests().first().Method, "POST");
        QCOMPARE(m_server.Requests().first().Body, "a=1");
    }

    void EnteredProxyIsUsed_data()
    {
        QTest::addColumn<int>("kind");
        QTest::addColumn<QByteArray>("spoken");
        QTest::newRow("standard") << int(Proxy::StandardProxy) << "HTTP"_ba;
        QTest::newRow("socks") << int(Proxy::Socks5) << "SOCKS5"_ba;
    }

    // Follows a proxy from the form to the settings file and on to both download classes. Each
    // kind is entered once with a bad port and once with the real one.
    void EnteredProxyIsUsed()
    {
        QFETCH(int, kind);
        const ProxyServer proxy;
        // Answers the question that the port "80x" raises; without an answer at hand the test
        // would have nobody to give one.
        Questions::AnswerBeforehand({1});
        InDialog<RASEntryForm>([&](RASEntryForm &dialog) {
            EnterProxy(dialog, kind, u"80x"_s);
            Press(dialog, u"cmdOK"_s);
            // The refused port must leave the form open, so that the entry can be corrected in it.
            QVERIFY(dialog.isVisible());
            EnterProxy(dialog, kind, QString::number(proxy.Port()));
            Press(dialog, u"cmdOK"_s);
        });
        GlobalModule::ConnectionSettings();
        QVERIFY(!ReadAll(AppInfo::SettingsFile()).contains("sesame"));
        // These entries are cancelled. Had they been saved, the downloads below would go to port 1
        // and fail.
        InDialog<RASEntryForm>([](RASEntryForm &dialog) {
            EnterProxy(dialog, Proxy::Socks4, u"1"_s);
            Press(dialog, u"cmdCancel"_s);
        });
        GlobalModule::ConnectionSettings();

        // The name shop.test lies in a domain reserved for tests and is not to be found by a
        // direct connection, so "home" can arrive only through the proxy.
        const QString address = m_server.Url(u"/"_s, u"shop.test"_s);
        QVERIFY(DownloadFile({.URL = address, .LocalFile = m_home.File(u"home.htm"_s)}).Stored);
        QCOMPARE(CHttpClient().DownloadWebpage(address, false), u"home"_s);
        QTEST(proxy.Passages().value(0).Kind, "spoken");
        QCOMPARE(proxy.Passages().value(0).Password, "sesame");
    }

    void DesktopProxyIsProposed()
    {
        qputenv("http_proxy", "http://proxy.test:3128");
        // A failing QVERIFY or QCOMPARE returns at once; the guard removes the variable even then,
        // or later tests would inherit this proxy.
        const auto restore = qScopeGuard([] { qunsetenv("http_proxy"); });
        // Nothing is typed: pressing OK accepts what the form proposes, and that must be the
        // server and port from the variable.
        InDialog<RASEntryForm>([](RASEntryForm &dialog) { Press(dialog, u"cmdOK"_s); });
        GlobalModule::ConnectionSettings();
        const ProxySettings proxy = ProxySettings::Read();
        QVERIFY(proxy.IsUsed());
        QCOMPARE(proxy.Server, u"proxy.test"_s);
        QCOMPARE(proxy.Port, 3128);
    }

    void LineIsTested()
    {
        // Catches the status text, which tells a line that was tested from one that was merely
        // taken for granted.
        struct : IdleMainWindow {
            QString Status;
            void ShowStatus(const QString &text) override { Status = text; }
        } window;
        QVERIFY(Connection::InsureConnection(false));
        QCOMPARE(window.Status, QString()); // nothing was tested
        // Pages are tried in order until one answers well: "/down" gives 503, the next one
        // succeeds, and the third is not asked. Hence the 2 requests below.
        DedicatedLine{{m_server.Url(u"/down"_s), m_server.Url(), m_server.Url(u"/third"_s)}}.Write();
        QVERIFY(Connection::InsureConnection(false));
        QCOMPARE(m_server.Requests().size(), 2);
        QCOMPARE(window.Status, u"Connection Verified"_s);

        DedicatedLine{{m_server.Url(u"/down"_s)}}.Write();
        // Nobody operates a form here, unlike in FailedTestOffersTheSettingsOnce, which passes
        // false and gets one.
        QVERIFY(!Connection::InsureConnection(true));
        // With this setting the line counts as connected although its only page still answers 503.
        SettingsFile::Write(u"Connecting", u"ForceDedicated", u"true"_s);
        QVERIFY(Connection::InsureConnection(false));
    }

    // Starts the real program with a mission while the line is down. It must try the line again,
    // give up, write its log and end without a user.
    void ScheduledRunWithoutNetworkEnds()
    {
        DedicatedLine{.ConfirmationPages = {m_server.Url(u"/down"_s)}, .Timeout = 1}.Write();
        // Should the test be skipped by mistake, the searches still stay on this computer.
        ProxySettings{.Server = u"127.0.0.1"_s,
                      .Port = m_server.Port(),
                      .Kind = Proxy::StandardProxy,
                      .User = {},
                      .Password = {},
                      .ConnectionPreference = u"DEDICATED"_s}
            .Write();
        // The request is already in the list when its answer is made, so size 1 means the first
        // one. That one is answered after 3 seconds, the next at once, both with 503.
        m_server.Answer(u"*"_s, [this](const WebRequest &) {
            WebAnswer answer = WebAnswer::OfStatus(503);
            if (m_server.Requests().size() == 1)
                answer.DelayMs = 3000; // a network that comes back is awaited
            return answer;
        });
        MissionDataType mission = MissionModule::EmptyMissionRecord();
        mission.MissionID = 1;
        mission.MissionName = u"Tea"_s;
        mission.DomainName = u"www.example.com"_s;
        mission.SearchKeywords = u"tea"_s;
        mission.SearchKeywordsCheck = 1;
        mission.PickedEngines = {u"Mojeek"_s};
        mission.OutputPath = m_home.File(u"results"_s);
        const QString path = m_home.File(u"tea.mis"_s);
        MissionModule::WRITEMISSIONTOFILE(mission, path);

        QProcess program;
        program.start(AppInfo::ProgramPath(u"Rankora3"_s), {u"START(%1)"_s.arg(path), u"CLOSE"_s});
        // Fails if the program is still running after Qt's default wait of 30 seconds, for
        // instance because of an open dialog.
        QVERIFY(program.waitForFinished());
        // Two tries of the line and nothing else: a search would have come through the same server
        // and raised the count.
        QCOMPARE(m_server.Requests().size(), 2);
        // A request sent through a proxy names the whole address, so only its end is compared.
        QVERIFY(m_server.Requests().last().Target.endsWith("/down"));
        const QByteArray log = ReadAll(m_home.File(u"Scheduler.htm"_s));
        QVERIFY2(log.contains("tea.mis") && log.contains("Failed"), log);
    }

    // A timer plays the user, since InsureConnection does not return while the form is open. Every
    // 10 ms it looks for the form, fills it in and presses the current button.
    void FailedTestOffersTheSettingsOnce()
    {
        const ProxyServer proxy;
        DedicatedLine{{m_server.Url(u"/down"_s)}}.Write();
        QTimer user;
        QString button = u"cmdCancel"_s;
        connect(&user, &QTimer::timeout, this, [&] {
            if (auto *dialog = qobject_cast<RASEntryForm *>(QApplication::activeModalWidget())) {
                EnterProxy(*dialog, Proxy::StandardProxy, QString::number(proxy.Port()));
                // The page recovers just before OK is pressed, so the first check fails and the
                // repeated one succeeds.
                if (button == "cmdOK"_L1)
                    m_server.Answer(u"/down"_s, "up again");
                Press(*dialog, button);
            }
        });
        user.start(10);
        QVERIFY(!Connection::InsureConnection(false));
        button = u"cmdOK"_s;
        QVERIFY(Connection::InsureConnection(false));
        // Only the check after OK went through the proxy; the entries of the cancelled form were
        // not used.
        QCOMPARE(proxy.Passages().size(), 1);

        m_server.Answer(u"/down"_s, WebAnswer::OfStatus(503));
        Questions::AnswerBeforehand({1});
        // A question now takes the place of the form. Had the form opened again, the timer would
        // have mended the page and the check would have succeeded.
        QVERIFY(!Connection::InsureConnection(false));
        QCOMPARE(Questions::TakeAsked().value(0).Title, u"Connect Error"_s);
    }

private:
    const TestHome m_home;
    WebServer m_server;
};

WINDOW_TEST_MAIN(ConnectionTest)

#include "ConnectionTest.moc"
