/*
 * Defines tables of external data in a store, loads delimited text files into them and compares
 * the rows. Define has to save a definition before a load can find it. LoadFile then loads a named
 * file, or the files waiting in the store's folder if no name is given, and Load first writes its
 * content to a file outside that folder. Each of these returns the error number, 0 for success.
 * The tests check above all that a refused load or definition leaves the earlier state as it was.
 */
#include "SampleStore.h"
#include "reportstore/DBTools.h"
#include "reportstore/lldbmanager.h"
#include "support/TestHome.h"

#include <QTest>

using namespace Qt::StringLiterals;

namespace {
// An empty Type leaves the values as text. The members with initialisers can be left out when a
// field is listed.
struct Field {
    QString Caption;
    QString Type{};
    QString SubType{};
    bool IsKey = false;
    QString DateFormat{};
};
const QList<Field> PriceList{{u"Article"_s, {}, {}, true}, {u"Price"_s, u"number"_s, u"currency"_s}};
// The rows after the first load in SecondLoad, in the order Rows() sorts them.
const QString OldPrices = u"cake|3.0; tea|2.5"_s;
} // namespace

class ExternalDataTest : public QObject {
    Q_OBJECT

    TestHome m_home;
    std::optional<SampleStore> m_store;

    int Define(const QList<Field> &fields, int updateType = EDMeta::appendData,
               const QString &name = u"Prices"_s)
    {
        EDMeta definition;
        definition.DefName = name;
        // Selects among waiting files only. A file loaded by name need not match, as list.v2.csv
        // does not.
        definition.filename = u"s*.csv"_s;
        // Delimiter and decimal symbol are given as character codes: 59 is the semicolon, 44 the
        // comma.
        definition.delimiter = u"59"_s;
        definition.setDecimalSymbol(u"44"_s);
        definition.hasFileHeader = true;
        definition.setProperty("updateType", updateType);
        for (int position = 1; const Field &field : fields) {
            auto *column = new EDMeta_Column;
            // The column is passed as one text with "###" between its parts, and empty parts keep
            // their place. The second column of PriceList becomes
            // "###2######Price######False###number###currency######0######0###M###0###".
            column->Add(u"###%1######%2######False###%3###%4######0######0###M###%5###%6"_s.arg(
                QString::number(position), field.Caption, field.Type, field.SubType,
                QString::number(field.IsKey), field.DateFormat));
            definition.AddEdColumn(QString::number(position++), column);
        }
        definition.SaveNewDefinition(m_store->Path);
        return definition.Error()->errNum;
    }
    int LoadFile(const QString &file = {})
    {
        EDDataUpdater updater;
        updater.LoadEDData(m_store->Path, u"Prices"_s, file);
        return updater.Error()->errNum;
    }
    int Load(const QByteArray &content)
    {
        WriteAll(m_home.File(u"list.v2.csv"_s), content);
        return LoadFile(m_home.File(u"list.v2.csv"_s));
    }
    QString Waiting(const QString &name) const { return m_store->File(u"temp/ED_RawData_Loaded/"_s + name); }
    QString Table() const { return m_store->File(u"External_Data/Prices/Prices.MDB"_s); }
    // Sorted by the first two columns, so the result does not depend on the order of insertion.
    QString Rows() const { return Sql(Table(), u"SELECT * FROM ExternalData ORDER BY 1, 2"_s); }

private slots:
    void init()
    {
        m_store.emplace();
        // No export is loaded here that would create the store's databases, and a definition needs
        // them.
        DataUpdater().BuildMissingDataStoreObjects(m_store->Path);
    }

    void SecondLoad_data()
    {
        QTest::addColumn<int>("updateType");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<int>("error");
        QTest::addColumn<QString>("rows");
        // Each failing load must leave the prices of the first one, whatever the update type.
        const auto fails = [](const char *name, int updateType, const QByteArray &content, int error) {
            QTest::newRow(name) << updateType << content << error << OldPrices;
        };
        // Type 1 replaces rows by key. Keys are compared without regard to case, so TEA takes the
        // place of tea, and the line with an empty key leaves no row.
        QTest::newRow("changed price") << 1 << "a;p\nTEA;2,75\n;9\n"_ba << 0 << u"cake|3.0; TEA|2.75"_s;
        // The lone byte E9 is not valid UTF-8 and is read as é. The missing line end is accepted
        // because the row has all its fields.
        QTest::newRow("replace all") << 2 << "a;p\nth\xE9;1"_ba << 0 << u"thé|1.0"_s;
        fails("not updateable", 0, "a;p\npie;1\n", 304);
        // Type 3 only adds rows. The valid pie before the taken key must not stay behind either.
        fails("key taken", 3, "a;p\npie;1\ntea;1\n", 420);
        fails("key twice", 2, "a;p\npie;1\npie;2\n", 420);
        fails("other delimiter", 2, "a,p\npie,1\n", 314);
        fails("empty", 2, "", 314);
        fails("other decimal symbol", 2, "a;p\npie;1.5\n", 313);
        // The last line has one field of two, which tells a cut file from one that merely lacks
        // the last line end.
        fails("cut", 2, "a;p\npie;1\nte", 313);
        fails("cut in quotes", 2, "a;p\npie;1\n\"te;2\n", 313);
    }

    void SecondLoad()
    {
        QFETCH(int, updateType);
        QFETCH(QByteArray, content);
        QCOMPARE(Define(PriceList, updateType), 0);
        // A refused first file must not get in the way of the good one after it.
        QCOMPARE(Load("no list"), 314);
        QCOMPARE(Load("Article;Price\r\ntea;2,5\r\ncake;3\r\n"), 0);
        QVERIFY(!QFile::exists(Waiting(u"list.v2.csv"_s)));
        QTEST(Load(content), "error");
        QTEST(Rows(), "rows");
    }

    void Values()
    {
        QCOMPARE(Define({{u"Товар"_s},
                         {u"Цена"_s, u"NUMBER"_s, u"CURRENCY"_s},
                         {u"it's \"n\";"_s, u"NUMBER"_s},
                         {u"Sold"_s, u"BOOLEAN"_s},
                         {u"Day"_s, u"DATETIME"_s, {}, false, u"ddmmyyyy"_s}}),
                 0);
        // The byte order mark is skipped and a delimiter inside quotes is kept. The currency value
        // 1.234,5 loses its thousands point and its sign. Numbers without a subtype become whole,
        // with halves going to the even side: 2,5 gives 2 and 3,5 gives 4. An empty currency is
        // NULL, but an empty boolean is 0. Dates are read day first, with or without points, and
        // may carry a time.
        QCOMPARE(
            Load("\xEF\xBB\xBF\"a\";b\n\"ч;'ай\";1.234,5 €;2,5;ON;03.04.2026 1:05 PM\nя;;3,5;;03042026\n"),
            0);
        QCOMPARE(Rows(), u"ч;'ай|1234.5|2|1|2026-04-03 13:05:00; я|NULL|4|0|2026-04-03"_s);
        // Read day first, this date would have a month 25.
        QCOMPARE(Load("a;b\nx;1;1;1;12/25/2026\n"), 313);
    }

    // The row a;y shares one key with each of the new rows but both with neither, so it must keep
    // its 1.
    void ReplacesOnlyRowsEqualInAllKeys()
    {
        QCOMPARE(Define({{u"k1"_s, {}, {}, true}, {u"k2"_s, {}, {}, true}, {u"v"_s}}), 0);
        QCOMPARE(Load("h\na;x;1\nb;y;1\na;y;1\n"), 0);
        QCOMPARE(Load("h\na;x;2\nb;y;2\n"), 0);
        QCOMPARE(Rows(), u"a|x|2; a|y|1; b|y|2"_s);
    }

    void WaitingFiles()
    {
        QCOMPARE(Define(PriceList, EDMeta::replaceAllData), 0);
        WriteAll(Waiting(u"s.txt"_s), "a;p\npie;1\n");
        QCOMPARE(LoadFile(), 303);
        WriteAll(Waiting(u"sales_0.csv"_s), "a;p\nold;1\n");
        // A named file that does not exist is an error and must not be replaced by the one that is
        // waiting, which the removal below finds still in place.
        QCOMPARE(LoadFile(Waiting(u"gone.csv"_s)), 303);
        QVERIFY(QFile::remove(Waiting(u"sales_0.csv"_s)));
        WriteAll(Waiting(u"Sales_1.CSV"_s), "a;p\ntea;2,5\n");
        WriteAll(Waiting(u"sales_2.csv"_s), "a;p\ncake;3\n");
        // Both files match the pattern, the first despite its capitals. The old rows are replaced
        // once for the whole set, so the second file does not wipe out the first.
        QCOMPARE(LoadFile(), 0);
        WriteAll(Waiting(u"Sales_1.CSV"_s), "a;p\ntea;much\n");
        QCOMPARE(LoadFile(), 313);
        QCOMPARE(Rows(), OldPrices);
        QCOMPARE(LoadFile(Waiting(u"s.txt"_s)), 0);
        QCOMPARE(Rows(), u"pie|1.0"_s);
    }

    void RefusedDefinitions_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QString>("secondColumn");
        QTest::addColumn<int>("error");
        // The name becomes a folder and a file in the store as well as a link called ED_ plus the
        // name. That rules out path parts, names differing only in case, and "columns", whose link
        // would be the store's own ED_Columns.
        QTest::newRow("taken") << u"PRICES"_s << u"b"_s << 310;
        QTest::newRow("upwards") << u".."_s << u"b"_s << 301;
        QTest::newRow("separator") << u"..\\x"_s << u"b"_s << 301;
        QTest::newRow("the store's own link") << u"columns"_s << u"b"_s << 301;
        QTest::newRow("too long") << QString(65, u'x') << u"b"_s << 420;
        QTest::newRow("a column twice") << u"New"_s << u"A"_s << 420;
    }

    void RefusedDefinitions()
    {
        QFETCH(QString, name);
        QFETCH(QString, secondColumn);
        QCOMPARE(Define(PriceList), 0);
        QTEST(Define({{u"a"_s}, {secondColumn}}, EDMeta::none, name), "error");
        // Only the two columns of Prices may be left, so columns saved before the refusal have to
        // be undone too.
        QCOMPARE(Sql(DBTools::getEDDBFullPath(m_store->Path),
                     u"SELECT DefName FROM ED_Definitions; SELECT count(*) FROM ED_Columns"_s),
                 u"Prices; 2"_s);
    }

    void JoinsAndDeletion()
    {
        QCOMPARE(Define(PriceList), 0);
        QCOMPARE(Load("a;p\ntea;2\n"), 0);
        EDMeta next;
        next.description = u"Pri ces"_s;
        // The blank is dropped, which gives the taken name Prices, so a number is added.
        QCOMPARE(next.getUniqueDefName(DBTools::getEDDBFullPath(m_store->Path)), u"Prices_1"_s);

        Sql(m_store->Control(),
            u"INSERT INTO ED_JoinDefinitions VALUES (1, 'j', 'r', 1); "
            "INSERT INTO ED_JoinDefColumns VALUES (1, 1, 'price', NULL), (2, 1, 'Gone', NULL)"_s);
        const auto only = [&](const QString &sql) {
            return DBTools::getRecordSet(m_store->Control(), sql).value(0);
        };
        // The join names the column "price", but the view finds it regardless of case and returns
        // the spelling of the definition.
        QCOMPARE(only(u"SELECT FieldName FROM JoinedColumnsInUse WHERE JoinID = 1"_s), {u"Price"_s});
        QCOMPARE(only(u"SELECT group_concat(columnName) FROM JoinedColumnsNotInEDDefs"_s), {u"Gone"_s});
        QCOMPARE(only(u"SELECT Article FROM ED_Prices"_s), {u"tea"_s});

        EDDataUpdater updater;
        // The open transaction keeps the table locked, so deletion fails. The definition must
        // survive that for the second attempt to succeed.
        Database(Table()).Transaction([&] { updater.DeleteEdDefinition(m_store->Path, u"Prices"_s); });
        QCOMPARE(updater.Error()->errNum, 401);
        updater.DeleteEdDefinition(m_store->Path, u"Prices"_s);
        QCOMPARE(updater.Error()->errNum, 0);
        QVERIFY(!QFile::exists(m_store->File(u"External_Data/Prices"_s)));
        // The link to the deleted table is gone, and the store's own link stays.
        QCOMPARE(only(u"SELECT group_concat(Name) FROM LinkedTables"_s), {u"ED_Columns"_s});
        QCOMPARE(LoadFile(), 301);
    }
};

QTEST_GUILESS_MAIN(ExternalDataTest)
#include "ExternalDataTest.moc"
