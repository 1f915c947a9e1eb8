#include "core/CDataStore.h"
#include "platform/AppInfo.h"
#include "platform/KeyedDataFile.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTest>

using namespace Qt::StringLiterals;

class MakeStoreTest : public QObject {
    Q_OBJECT
private slots:
    void KeysAndValues();
    void SectionForEachLine();
    void Records();
    void Mistakes_data();
    void Mistakes();
    void Reference();
    void Installing();
    void EditedTemplatesStay();

private:
    /// What the program complains of; empty when it made the store.
    QString Make(const QString &store, const QByteArray &source)
    {
        const QString file = m_home.File(u"source.txt"_s);
        WriteAll(file, source);
        QProcess program;
        program.start(QCoreApplication::applicationDirPath() + u"/makestore"_s, {m_home.File(store), file});
        program.waitForFinished();
        const QString complaint = QString::fromUtf8(program.readAllStandardError()).trimmed();
        return program.exitCode() == 0 ? complaint : complaint.section(u": "_s, 1);
    }

    TestHome m_home;
};

void MakeStoreTest::KeysAndValues()
{
    QCOMPARE(Make(u"a.cfg"_s, R"(# comment
[all engines]
VERSION = 3
[Test Engine]
Pattern = http://a.test/?q=^T^&b=1
Empty =
Ends =
  </ol>
    # no comment
  
  é日
  
# comment
Blanks =  x 
)"),
             QString());
    KeyedDataFile store;
    QVERIFY(store.Load(m_home.File(u"a.cfg"_s)));
    QCOMPARE(store.Count(), 5);
    QCOMPARE(store.GetText(u"Version"_s), u"3"_s);
    QCOMPARE(store.GetText(u"TestEnginePattern"_s), u"http://a.test/?q=^T^&b=1"_s);
    QCOMPARE(store.GetValue(u"TestEngineEmpty"_s), QVariant(QString()));
    QCOMPARE(store.GetText(u"TestEngineEnds"_s), u"</ol>\r\n  # no comment\r\n\r\né日\r\n"_s);
    QCOMPARE(store.GetText(u"TestEngineBlanks"_s), u" x "_s);
}

void MakeStoreTest::SectionForEachLine()
{
    QCOMPARE(Make(u"rk_eng2.cfg"_s, R"([all engines]
EngineList@Opal300 = Other,Test*
[Other]
[{1}]
Pattern = http://a.test/{2}?{1}
Each =
  Test|a
  Test Two|b
)"),
             QString());
    KeyedDataFile store;
    QVERIFY(store.Load(m_home.File(u"rk_eng2.cfg"_s)));
    QCOMPARE(store.GetText(u"EngineList@Opal300"_s), u"Other,Test,Test Two"_s);
    QCOMPARE(store.GetText(u"TestPattern"_s), u"http://a.test/a?Test"_s);
    QCOMPARE(store.GetText(u"TestTwoPattern"_s), u"http://a.test/b?Test Two"_s);
    QVERIFY(QFile::remove(m_home.File(u"rk_eng2.cfg"_s))); // others look whether it was made
}

void MakeStoreTest::Records()
{
    QCOMPARE(Make(u"a.dat"_s, "[Rule 1]\nVersion = 2\nText =\n  one\n  two\n[Empty]\n"), QString());
    CDataStore store;
    store.SetFileName(m_home.File(u"a.dat"_s));
    QVERIFY(store.Load());
    QCOMPARE(store.RecordCount(), 2);
    QCOMPARE(store.GetValue(u"Rule 1"_s, u"Version"_s), u"2"_s);
    QCOMPARE(store.GetValue(u"Rule 1"_s, u"Text"_s), u"one\r\ntwo"_s);
}

void MakeStoreTest::Mistakes_data()
{
    QTest::addColumn<QString>("store");
    QTest::addColumn<QByteArray>("source");
    QTest::addColumn<QString>("complaint");
    QTest::newRow("no value") << "b.cfg" << QByteArray("a = 1\nb") << "neither a section nor a value";
    QTest::newRow("same key") << "b.cfg" << QByteArray("[A]\nb = 1\n[a]\nB = 2") << "\"B\" is there already";
    QTest::newRow("same field") << "b.dat" << QByteArray("[A]\nb = 1\nB = 2")
                                << "no record for \"B\", or it is there already";
    QTest::newRow("no record") << "b.dat" << QByteArray("b = 1")
                               << "no record for \"b\", or it is there already";
    QTest::newRow("misspelt item") << "rk_eng2.cfg"
                                   << QByteArray("[A]\nPattern2 = b\nMacVarXEndString = c\nPatern = d")
                                   << "there is no item \"Patern\"; data/README.md lists them";
    QTest::newRow("item of all engines") << "rk_eng2.cfg" << QByteArray("[A]\nRegionList = All")
                                         << "\"RegionList\" belongs under [all engines]";
    QTest::newRow("item of a site") << "submitter30.cfg" << QByteArray("[all engines]\nMaxPages = 3")
                                    << "\"MaxPages\" belongs under a name of its own";
}

void MakeStoreTest::Mistakes()
{
    QFETCH(QString, store);
    QFETCH(QByteArray, source);
    QTEST(Make(store, source), "complaint");
    QVERIFY(!QFile::exists(m_home.File(store)));
}

void MakeStoreTest::Reference()
{
    QProcess program;
    program.start(QCoreApplication::applicationDirPath() + u"/makestore"_s, {u"--items"_s});
    QVERIFY(program.waitForFinished());
    const QByteArray tables = program.readAllStandardOutput();
    QVERIFY(tables.contains("| `MainPage` | address |"));
    QVERIFY2(ReadAll(QFINDTESTDATA("../../data/README.md")).contains(tables),
             "Put what \"makestore --items\" prints into data/README.md.");
}

void MakeStoreTest::Installing()
{
    const QStringList stores{u"a.cfg"_s, u"b.dat"_s};
    const auto make = [&](const QString &folder, const QByteArray &version) {
        for (const QString &store : stores)
            QCOMPARE(Make(folder + store, "[all engines]\nVersion = " + version), QString());
    };
    const auto installed = [&] {
        AppInfo::InstallShippedData(m_home.File(u"shipped"_s));
        KeyedDataFile values;
        values.Load(m_home.File(stores.first()));
        CDataStore records;
        records.SetFileName(m_home.File(stores.last()));
        records.Load();
        return values.GetText(u"VERSION"_s) + u' ' + records.GetValue(u"all engines"_s, u"Version"_s);
    };
    QVERIFY(QDir(m_home.Path()).mkpath(u"shipped/sub"_s));
    make(u"shipped/"_s, "9");
    make(u"shipped/sub/"_s, "1");
    QVERIFY(QFile::copy(m_home.File(u"shipped/a.cfg"_s), m_home.File(u"shipped/module.dll"_s)));
    for (const QString &store : stores)
        QFile::remove(m_home.File(store));
    QCOMPARE(installed(), u"9 9"_s);
    QVERIFY(QFile::exists(m_home.File(u"sub/a.cfg"_s)));
    QVERIFY(!QFile::exists(m_home.File(u"module.dll"_s)));
    make(u"shipped/"_s, "10");
    QCOMPARE(installed(), u"10 10"_s);
    make({}, "10.5"); // the user has fetched an update
    QCOMPARE(installed(), u"10.5 10.5"_s);
}

void MakeStoreTest::EditedTemplatesStay()
{
    const QString name = u"express_template.cfg"_s;
    const QByteArray former =
        "VERSION = 1\nNumPickedEngines = 3\nPickedEngines0 = Bing\nPickedEngines1 = DuckDuckGo\n"
        "PickedEngines2 = Mojeek\nSearchKeywordsCheck = 1\nchkArchiveFiles = 2\n";
    for (const QByteArray &edit : {""_ba, "chkLog = 0\n"_ba}) {
        QCOMPARE(Make(name, former + edit), QString());
        AppInfo::InstallShippedData();
        KeyedDataFile values;
        QVERIFY(values.Load(m_home.File(name)));
        QCOMPARE(values.HasValue(u"IncludeSponsoredOption"_s), edit.isEmpty());
    }
}

QTEST_GUILESS_MAIN(MakeStoreTest)
#include "MakeStoreTest.moc"
