#include "reportstore/UserCheck.h"
#include "support/TestHome.h"
#include "support/WebServer.h"
#include "support/WholeFiles.h"

#include <QTest>

using namespace Qt::StringLiterals;

class UserCheckTest : public QObject {
    Q_OBJECT

    TestHome m_home;

private slots:
    void Answers_data()
    {
        QTest::addColumn<int>("status"); // 0: the server is gone
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<QString>("outcome");
        const QString unreachable = u"251 invalid server url or error accessing serverurl"_s;
        const QByteArray refusal =
            "<r><x><error id='9'/></x><ERROR id='12'><Description>No rights</Description></ERROR></r>";
        QTest::newRow("may export") << 200 << "<r><profiles/></r>"_ba << u"0 success"_s;
        QTest::newRow("refused") << 200 << refusal << u"12 No rights"_s;
        QTest::newRow("refused with a status") << 403 << refusal << u"12 No rights"_s;
        QTest::newRow("error page") << 500 << "<html><body/></html>"_ba << unreachable;
        QTest::newRow("cut") << 200 << "<r><profiles/>"_ba << u"207 "_s;
        QTest::newRow("no number") << 200 << "<r><error/></r>"_ba
                                   << u"13 The server's error has no number. "_s;
        QTest::newRow("dead") << 0 << ""_ba << unreachable;
    }

    void Answers()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        WriteAll(m_home.File(u"lldbManager.ini"_s), "[debug]\nLogErrors=on\nLogDebugLevel=2\n");
        std::optional<WebServer> server(std::in_place);
        server->Answer(u"/lrc/bin/LRCExport"_s, WebAnswer::OfStatus(status, {}, body));
        const QString address = server->Url({});
        if (status == 0)
            server.reset();

        UserCheck check;
        QCOMPARE(check.property("Error").value<QObject *>(), nullptr);
        const QString password = u"secret&a=b +#"_s;
        check.CheckLLUser(address, u"ann"_s, password);
        QTEST(u"%1 %2"_s.arg(check.Error()->errNum).arg(check.Error()->errDesc()), "outcome");
        if (server)
            QCOMPARE(server->Requests().value(0).Query(u"password"_s), password);
        const QByteArray log = ReadAll(m_home.File(u"statuslogs/lldbManagerErr.log"_s));
        QVERIFY(log.contains("UserCheck") && !log.contains("secret"));
    }
};

QTEST_GUILESS_MAIN(UserCheckTest)
#include "UserCheckTest.moc"
