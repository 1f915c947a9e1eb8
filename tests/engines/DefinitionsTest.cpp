#include "core/GlobalModule.h"
#include "engines/CEngineConfig.h"
#include "engines/EngineClass.h"
#include "engines/EngineText.h"
#include "engines/NextPage.h"
#include "engines/PageContent.h"
#include "platform/AppInfo.h"
#include "support/SampleEngine.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QTest>

using namespace Qt::StringLiterals;

/// The shipped definitions, tried on pages as the engines send them.
class DefinitionsTest : public QObject {
    Q_OBJECT

private slots:
    void initTestCase();
    void NextPage_data();
    void NextPage();
    void LaterPage();
    void Records_data();
    void Records();
    void SampleSearch();

private:
    TestHome m_home;
};

namespace {

QString Item(const EngineClass &engine, const QString &item, const QString &defaultText = {})
{
    return GlobalModule::EngineDefinitionStore.GetText(engine.PackName() + item, defaultText);
}

void SetUp(EngineClass &engine, const QString &name)
{
    engine.SetEngineName(name);
    engine.SetKeyword(u"tea"_s);
    engine.CodePage = Item(engine, u"CodePage"_s, u"-1"_s).toInt();
    engine.NumMatches = 30;
    engine.RecordsReturnedAtATime = Item(engine, u"RecordsReturned"_s).toInt();
    engine.EndOfPageString = Item(engine, u"EndOfPageString"_s, u"</HTML>"_s);
    engine.NextPage = Item(engine, u"NextPageString"_s);
    engine.NextPageExtractCode = Item(engine, u"NextPageExtractCode"_s);
    engine.FailString = Item(engine, u"FailString"_s);
    engine.ServersBusy = Item(engine, u"ServersBusy"_s);
}

/// The page as the download engine keeps it.
QByteArray StoredPage(const EngineClass &engine, const QString &page)
{
    QFile file(QFINDTESTDATA("../support/pages/"_L1 + page));
    if (!file.open(QIODevice::ReadOnly))
        qFatal("No page %s", qPrintable(page));
    const QString text = MissionModule::ApplyStripStringRules(
        Item(engine, u"StripString"_s),
        MissionModule::ApplyStripBlockRules(Item(engine, u"StripBlock"_s),
                                            QString::fromUtf8(file.readAll())));
    return text.toUtf8();
}

} // namespace

void DefinitionsTest::initTestCase()
{
    KeyedDataFile &store = GlobalModule::EngineDefinitionStore;
    QVERIFY(store.Load(AppInfo::ShippedDataFolder() + "/rk_eng2.cfg"_L1));
    SampleEngine::AddDefinition(store, u"http://127.0.0.1:8099/"_s);
}

/// What follows after a page that came from an address.
static QString Verdict(EngineClass &job, const QByteArray &page, const QString &from)
{
    MissionModule2::PageCheck check;
    check.BaseUrlParts = CommonProcs::ParseUrl(from);
    check.BaseAddress = CommonProcs::CombineUrl(from, u"/"_s);
    check.ParsePattern = job.ParsePattern;
    if (!MissionModule2::CompleteFile_NextPage(job, QString::fromUtf8(page), check))
        return check.ServersBusy ? u"busy"_s : "refused: "_L1 + check.FailMessage;
    if (!check.MorePages)
        return u"last page"_s;
    return (check.NextPageByPost ? "POST "_L1 : "GET "_L1) + check.NextPageAddress;
}

void DefinitionsTest::NextPage_data()
{
    QTest::addColumn<QString>("engine");
    QTest::addColumn<QString>("page");
    QTest::addColumn<QString>("from");
    QTest::addColumn<QString>("expected");

    const QString bing = u"https://www.bing.com/search?q=green+tea"_s;
    const QString duck = u"https://html.duckduckgo.com/html/?q=tea"_s;
    const QString mojeek = u"https://www.mojeek.com/search?q=tea"_s;
    const QString test = u"http://127.0.0.1:8099/search?q=tea&hl=en"_s;
    QTest::newRow("Bing") << u"Bing"_s << u"bing-results.html"_s << bing
                          << u"GET https://www.bing.com/search?q=green+tea&first=11&FORM=PORE"_s;
    QTest::newRow("Bing, no list") << u"Bing"_s << u"mojeek-none.html"_s << bing
                                   << u"refused: Bing sent a page without a result list."_s;
    QTest::newRow("DuckDuckGo")
        << u"DuckDuckGo"_s << u"ddg-results.html"_s << duck
        << u"POST https://html.duckduckgo.com/html/?q=^SearchTerm^&s=10&nextParams=&v=l"
           "&o=json&dc=11&api=d.js&vqd=4-167208798460794982980732831674372650598&kl=wt-wt"_s;
    QTest::newRow("DuckDuckGo, last page") << u"DuckDuckGo"_s << u"ddg-last.html"_s << duck << u"last page"_s;
    QTest::newRow("DuckDuckGo, refused") << u"DuckDuckGo"_s << u"ddg-challenge.html"_s << duck
                                         << u"refused: DuckDuckGo asks for a robot check."_s;
    // The address of further pages comes from the definition, not from the page.
    QTest::newRow("Mojeek") << u"Mojeek"_s << u"mojeek-results.html"_s << mojeek << u"GET "_s;
    QTest::newRow("Mojeek, refused") << u"Mojeek"_s << u"mojeek-refused.html"_s << mojeek
                                     << u"refused: Mojeek refuses automated queries from this address."_s;
    QTest::newRow("Test Engine") << u"Test Engine"_s << u"test-results.html"_s << test
                                 << u"GET http://127.0.0.1:8099/search?q=tea&hl=en&start=10"_s;
    QTest::newRow("broken off") << u"Test Engine"_s << u"broken-off.html"_s << test << u"refused: "_s;
}

void DefinitionsTest::NextPage()
{
    QFETCH(QString, engine);
    QFETCH(QString, page);
    QFETCH(QString, from);
    EngineClass job;
    SetUp(job, engine);
    job.RecordsReturnedSoFar = page == u"ddg-last.html"_s ? 10 : 0;
    QTEST(Verdict(job, StoredPage(job, page), from), "expected");
}

/// What passes for a next page, or for the end of the list, and is neither.
void DefinitionsTest::LaterPage()
{
    for (const auto &[engine, file] : {std::pair{u"Bing"_s, u"bing-results.html"_s},
                                       {u"DuckDuckGo"_s, u"ddg-results.html"_s},
                                       {u"Mojeek"_s, u"mojeek-results.html"_s},
                                       {u"Test Engine"_s, u"test-results.html"_s}}) {
        EngineClass job;
        SetUp(job, engine);
        const QString address = Item(job, u"MainPage"_s);
        const QByteArray page = StoredPage(job, file);
        QVERIFY(!Verdict(job, page, address).startsWith("refused"_L1));
        job.RecordsReturnedSoFar = 10;
        QCOMPARE(Verdict(job, page, address),
                 u"refused: The engine sent the same results again in place of the next ones."_s);
        const QByteArray record = Item(job, u"RecordBegin"_s).toUtf8();
        const QByteArray emptied =
            QByteArray(page).replace(record, "<li>").replace("<li class=\"ad\">", "<li>");
        QCOMPARE(Verdict(job, emptied, address),
                 u"refused: The engine sent an unknown page in place of results."_s);
    }
}

void DefinitionsTest::Records_data()
{
    QTest::addColumn<QString>("engine");
    QTest::addColumn<QString>("page");
    QTest::addColumn<int>("records");
    QTest::newRow("Bing") << u"Bing"_s << u"bing-results.html"_s << 3;
    QTest::newRow("DuckDuckGo") << u"DuckDuckGo"_s << u"ddg-results.html"_s << 4;
    QTest::newRow("DuckDuckGo, nothing found") << u"DuckDuckGo"_s << u"ddg-none.html"_s << 0;
    QTest::newRow("Mojeek") << u"Mojeek"_s << u"mojeek-results.html"_s << 3;
    QTest::newRow("Mojeek, nothing found") << u"Mojeek"_s << u"mojeek-none.html"_s << 0;
    QTest::newRow("Test Engine") << u"Test Engine"_s << u"test-results.html"_s << 2;
}

void DefinitionsTest::Records()
{
    QFETCH(QString, engine);
    QFETCH(QString, page);
    QFETCH(int, records);
    EngineClass job;
    SetUp(job, engine);
    CEngineConfig config;
    config.Initialize(job.PackName());
    const QString path = m_home.File(u"kw-search-0100-M1.htm"_s);
    const QByteArray stored = MissionModule::UnparsedPageMarker.toLatin1() + StoredPage(job, page);
    WriteAll(path, stored + stored);

    const QString content = MissionModule::EXTRACTCONTENTFROMFILE(job, path, config);
    if (records == 0) {
        QCOMPARE(content, MissionModule::NoRecordsFound);
        return;
    }
    QCOMPARE(content.count(MissionModule::PageStartMarker), 2);
    QCOMPARE(content.count(config.GetValue(u"RecordBegin"_s)), 2 * records);
}

/// The engine that tests and the sample run search, from its form to its last page.
void DefinitionsTest::SampleSearch()
{
    SampleEngine server;
    EngineClass job;
    SetUp(job, u"Test Engine"_s);
    job.ParsePattern = true;
    const QString root = u"http://127.0.0.1:8099/"_s;
    QCOMPARE(Verdict(job, server.Answer("/"), root),
             u"GET http://127.0.0.1:8099/search?q=^SearchTerm^&hl=en"_s);

    job.ParsePattern = false;
    QStringList pages;
    QString address = root + "search?q=green+tea&hl=en"_L1;
    while (address.startsWith(root) && pages.size() < 10) {
        pages.append(address);
        const QByteArray target = address.mid(root.size() - 1).toLatin1();
        address = Verdict(job, server.Answer(target), address).remove("GET "_L1);
    }
    QCOMPARE(address, u"last page"_s);
    QCOMPARE(pages.size(), 4);
    QCOMPARE(pages.last(), root + "search?q=green%20tea&hl=en&start=30"_L1);

    server.Busy = true;
    QCOMPARE(Verdict(job, server.Answer("/search?q=tea"), root), u"busy"_s);

    const QStringList today = SampleEngine::Ranking(u"green tea"_s, 1);
    QCOMPARE(SampleEngine::Ranking(u"green tea"_s, 1), today);
    QVERIFY(SampleEngine::Ranking(u"green tea"_s, 2) != today);
    QVERIFY(today.contains(SampleEngine::Domain()));
    QVERIFY(SampleEngine::Ranking(u"bicycle"_s, 1).isEmpty());
}

QTEST_GUILESS_MAIN(DefinitionsTest)
#include "DefinitionsTest.moc"
