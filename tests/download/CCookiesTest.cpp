#include "download/CCookies.h"

#include <QTest>

using namespace Qt::StringLiterals;

class CCookiesTest : public QObject {
    Q_OBJECT

private slots:
    void Stores_data();
    void Stores();
    void ReplacesTheSameCookie();
    void SendsWhatApplies();
    void BackupAndList();
};

void CCookiesTest::Stores_data()
{
    QTest::addColumn<QString>("header");
    QTest::addColumn<QString>("host");
    QTest::addColumn<QString>("page");
    QTest::addColumn<QString>("list");
    QTest::newRow("attributes") << "SID=31d4; Path=/; domain=example.com"
                                << "search.example.com"
                                << "/search?q=a"
                                << "SID=31d4; domain=.example.com; path=/;\r\n";
    QTest::newRow("defaults") << "SID=a=b"
                              << "search.example.com"
                              << "/dir/page.html?x=/a/b"
                              << "SID=a=b; domain=.search.example.com; path=/dir/;\r\n";
    QTest::newRow("top domain") << "SID=1; domain=.com"
                                << "example.com"
                                << "/"
                                << "";
    QTest::newRow("foreign domain") << "SID=1; domain=example.com"
                                    << "badexample.com"
                                    << "/"
                                    << "";
    QTest::newRow("no pair") << "SID; path=/"
                             << "example.com"
                             << "/"
                             << "";
}

void CCookiesTest::Stores()
{
    QFETCH(QString, header);
    QFETCH(QString, host);
    QFETCH(QString, page);
    CCookies jar;
    jar.AddCookie(header, host, page);
    QTEST(jar.GetTotalCookieList(), "list");
}

void CCookiesTest::ReplacesTheSameCookie()
{
    CCookies jar;
    jar.AddCookie(u"SID=1; path=/"_s, u"a.example.com"_s, u"/"_s);
    jar.AddCookie(u"SID=2; path=/; domain=.A.EXAMPLE.COM"_s, u"a.example.com"_s, u"/"_s);
    jar.AddCookie(u"sid=3; path=/"_s, u"a.example.com"_s, u"/"_s);
    QCOMPARE(jar.GetCookieString(u"a.example.com"_s, u"/"_s), "Cookie: SID=2; sid=3"_L1);
}

void CCookiesTest::SendsWhatApplies()
{
    CCookies jar;
    QCOMPARE(jar.GetCookieString(u"a.test"_s, u"/"_s), QString());
    for (const auto path : {"/", "/a", "/a/", "/a/b", "/A"})
        jar.AddCookie(u"p=%1; path=%1"_s.arg(QLatin1StringView(path)), u"a.test"_s, u"/"_s);
    jar.AddCookie(u"gone=; path=/"_s, u"a.test"_s, u"/"_s);
    QCOMPARE(jar.GetCookieString(u"A.test/"_s, u"/a/b?q"_s), "Cookie: p=/a/b; p=/a/; p=/a; p=/"_L1);
    QCOMPARE(jar.Count(u"a.test"_s, u"/a/b?q"_s), 5);
    QCOMPARE(jar.GetCookieString(u"b.test"_s, u"/"_s), "Cookie: "_L1);
}

void CCookiesTest::BackupAndList()
{
    CCookies jar;
    jar.AddCookie(u"a=1"_s, u"www.example.com"_s, u"/x/y"_s);
    jar.AddCookie(u"b=2; domain=example.com"_s, u"www.example.com"_s, u"/"_s);
    const QString list = jar.GetTotalCookieList();
    jar.BackupCurrentCookies();
    jar.AddCookie(u"c=3"_s, u"www.example.com"_s, u"/"_s);
    jar.RestoreBackup();
    jar.RestoreBackup();
    QCOMPARE(jar.GetTotalCookieList(), list);

    CCookies other;
    other.LoadCookieList(list);
    QCOMPARE(other.GetTotalCookieList(), list);
    jar.Clear();
    jar.RestoreBackup();
    QCOMPARE(jar.GetTotalCookieList(), QString());
}

QTEST_GUILESS_MAIN(CCookiesTest)
#include "CCookiesTest.moc"
