/*
 * Feeds sample exports to the loader and checks by SQL what arrives in the data and control
 * databases. Load writes an export's files into the store's result folder and LoadWritten has a
 * new DataUpdater load them, so a test can damage, lock or starve things between the two steps.
 * Each test gets a new store from init, while the home folder and the last error live as long as
 * the test object. Tests of crashes and of simultaneous loads start the loader as a separate
 * process instead. Where earlier rows must survive a failure, a plain Load() comes first and
 * OldRows is expected afterwards.
 */
#include "SampleStore.h"
#include "platform/AppInfo.h"
#include "platform/RegistryKey.h"
#include "reportstore/DBTools.h"
#include "reportstore/lldbmanager.h"
#include "support/FullDisk.h"
#include "support/TestHome.h"

#include <QSemaphore>
#include <QTest>

#include <array>
#include <optional>
#include <thread>

using namespace Qt::StringLiterals;

namespace {
// What a default SampleExport leaves in the store, in the form Visits() returns it.
const QString OldRows = u"/tea|12.0; /cake|30.0"_s;
// Two statements whose results come back joined by "; ". For example "ok; 2" means an intact file
// and two rows in Control_ExportStats, one for each loaded period.
const QString Whole = u"PRAGMA integrity_check; SELECT count(*) FROM Control_ExportStats"_s;

// One period made of identical rows, so the row count alone sets how much the loader has to write.
SampleExport Large(int rows)
{
    return {.Buckets = {{"2026-3-5", QByteArrayList(rows, "/a page with a name of some length,1")}}};
}
} // namespace

class ExportLoadTest : public QObject {
    Q_OBJECT

    TestHome m_home;
    // Optional so that init can destroy the old store and construct another in its place.
    std::optional<SampleStore> m_store;
    Error m_error;

    // Loads files that already lie in the result folder. The result is 0 or the reported error
    // number, and a raised error comes back negated, so a raised 13 gives -13 and cannot be taken
    // for a reported 13.
    int LoadWritten(const SampleExport &exported = {})
    {
        try {
            DataUpdater().LoadLLData(m_store->Path, exported.Name("cfg.ini"), &m_error);
        } catch (const RunTimeError &raised) {
            return -raised.Number;
        }
        return m_error.errNum;
    }
    // The same SampleExport has to be used for writing and loading, because it supplies the name
    // of the cfg.ini the loader is given.
    int Load(const SampleExport &exported = {})
    {
        exported.WriteTo(m_store->Result());
        return LoadWritten(exported);
    }
    QString InData(const QString &sql) const { return Sql(m_store->Data(), sql); }
    QByteArray Log() const { return ReadAll(m_home.File(u"statuslogs/lldbManagerErr.log"_s)); }
    // Replaces the whole settings file, so settings from an earlier call do not add up with new
    // ones.
    void Configure(const QByteArray &lines)
    {
        WriteAll(m_home.File(u"lldbManager.ini"_s), "[Debug]\n" + lines);
    }

private slots:
    // Qt Test calls this before each test function and again for each data row. Settings, logs and
    // the static LockWait outlive the store, so they are reset here too; WaitsForALock, for one,
    // may return early with a short wait still set.
    void init()
    {
        m_store.emplace();
        Configure({});
        QDir(m_home.File(u"statuslogs"_s)).removeRecursively();
        Database::LockWait = 60'000;
    }

    // Loads two periods, replaces one of them, then clears by period and finally everything.
    void MarksRowsAndReplacesPeriods()
    {
        // Five data lines give four rows for the first period: "sub,9" leaves none. The quoted
        // "1,234" becomes 1234.0, while "n/a" and the empty fields become NULL. The row "all" gets
        // depth 0 and the rolled-up mark. The second period has no such marking lines, so its row
        // gets 0 for both.
        SampleExport exported{.Buckets = {{"2026-3-5",
                                           {"/a,\"1,234\"", "sub,9", "rest,n/a", "all,7", ","},
                                           {},
                                           "ALL,1\nD2,,3,,,\nD1,,,4,,\nD1,,,,5,\n"},
                                          {"2026-3-6", {"/b,2.5"}}}};
        QCOMPARE(Load(exported), 0);
        QCOMPARE(
            InData(
                u"SELECT PeriodStartDate, DateRange, DimensionDepth, isRolledUp, Page, Visits FROM LL_Data"_s),
            u"2026-03-05|March|2|0|/a|1234.0; 2026-03-05|March|1|0|rest|NULL; 2026-03-05|March|0|1|all|7.0; "
            "2026-03-05|March|2|0|NULL|NULL; 2026-03-06|2026-3-6|0|0|/b|2.5"_s);
        // Two keys are asked for but one value may come back: a password must not be stored with
        // the report's settings.
        QCOMPARE(
            InData(
                u"SELECT * FROM LL_Help; SELECT Value FROM LL_ReportConfig WHERE Key IN ('format', 'password')"_s),
            u"It's a report.; mdb"_s);
        // A successful load removes the export's files from the result folder.
        QCOMPARE(QDir(m_store->Result()).entryList({u"P1_*"_s}), QStringList());

        // The first period is replaced by /new, but the second is marked as empty and must keep
        // its old row /b. /new comes last because it was inserted later. The control database
        // still counts two periods, as replacing one adds none.
        exported.Buckets = {{"2026-3-5", {"/new,1"}}, {"2026-3-6", {}, "IsEmpty,true\n"}};
        QCOMPARE(Load(exported), 0);
        QCOMPARE(m_store->Visits(), u"/b|2.5; /new|1.0"_s);
        QCOMPARE(Sql(m_store->Control(), Whole), u"ok; 2"_s);

        DataUpdater updater;
        const QString report = updater.Translate_LrcReportGuidToInternalReportGuid(u"Top"_s);
        QCOMPARE(report, u"1630LLTop"_s);
        // The time 9:30 must not matter for a daily period: the row stored for 2026-03-06 goes all
        // the same.
        updater.ClearLLData(u"{P-1}"_s, report, m_store->Path, u"DAILY"_s, {{2026, 3, 6}, {9, 30}}, {});
        QCOMPARE(m_store->Visits(), u"/new|1.0"_s);
        updater.ClearLLData(u"{P-1}"_s, report, m_store->Path, u"hourly"_s, {{2026, 3, 5}, {0, 0}}, {});
        QCOMPARE(updater.Error()->errNum, 203);
        // Pasted unquoted into a statement, this profile would turn the condition into one that
        // matches each row.
        updater.ClearAllLLData(u"' OR 1 --"_s, report, m_store->Path);
        QCOMPARE(updater.Error()->errNum, 411);
        updater.ClearAllLLData(u"{P-1}"_s, report, m_store->Path);
        // Three results are joined without a separator: no visits, then "ok; 0" from each
        // database.
        QCOMPARE(m_store->Visits() + InData(Whole) + Sql(m_store->Control(), Whole), u"ok; 0ok; 0"_s);
    }

    // Runs of one day are told apart by their run time. The second 9:00 run replaces the first, so
    // its value 3 is stored after the 17:00 row, and two periods are counted instead of three.
    void KeepsTheRunsOfADayApart()
    {
        // The run time is given twice, as the first data column and as a RunTime line of the
        // period.
        const auto run = [](const QByteArray &time, const QByteArray &visits) {
            return SampleExport{.Config = "exportType=rkx\r\n",
                                .Columns = {"D1,1,1,t,,Run Time,,String", "M1,2,2,v,,Visits,,Number"},
                                .Buckets = {{"2026-3-5", {time + ',' + visits}, "RunTime," + time + '\n'}}};
        };
        for (const SampleExport &exported : {run("9:00", "1"), run("17:00", "2"), run("9:00", "3")})
            QCOMPARE(Load(exported), 0);
        QCOMPARE(InData(u"SELECT RunTime, Visits FROM LL_Data; "_s + Whole), u"17:00|2.0; 9:00|3.0; ok; 2"_s);
    }

    // Captions turn into column names and values into stored text, and neither may act as SQL.
    void CaptionsAndValuesAreData()
    {
        // Characters unfit for a name are dropped or become "_", so the Cyrillic caption ends up
        // as "_". Taken names get a number: "Date Range" meets the table's own DateRange and
        // becomes DateRange_1. The second Visits becomes Visits_1, which pushes "Visits-1" on to
        // Visits_1_1.
        const SampleExport exported{
            .Columns = {"D1,1,1,a,,\"x\"\"); DROP TABLE LL_Help; */ --\",,String",
                        "D2,2,2,b,,Date Range,,String", "D3,3,3,c,,Страница,,String",
                        "M1,4,4,d,,Visits,,TimeInterval", "M2,5,5,e,,Visits,,TimeInterval",
                        "M3,6,6,f,,Visits-1,,Boolean"},
            .Buckets = {{"2026-3-5",
                         {"\"it's \"\"x\"\";\n--\",чай," + QByteArray("я").repeated(300)
                          + ",1:02:03,24:00:00,True"}}}};
        // Text is cut at 255 characters, not bytes: each of the 300 letters takes two bytes in
        // UTF-8. The time 24:00:00 is out of range and becomes NULL, and True becomes 1. The line
        // break inside the first value shows up as "; " in the result, just like the break between
        // rows.
        QCOMPARE(Load(exported), 0);
        QCOMPARE(
            InData(
                u"SELECT x_DROPTABLELL_Help_, DateRange_1, length(_), Visits, Visits_1, Visits_1_1 FROM LL_Data"_s),
            u"it's \"x\";; --|чай|255|01:02:03|NULL|1"_s);
    }

    void DoubleByteReports()
    {
        // The second byte of the first character is 0x5C, a backslash in ASCII, so the text
        // survives only if it is decoded as Shift_JIS before anything looks for special
        // characters.
        QCOMPARE(Load({.CharacterSet = "Shift_JIS", .Buckets = {{"2026-3-5", {"\x95\x5C\x8E\xA6,1"}}}}), 0);
        QCOMPARE(Sql(m_store->File(u"LL_Exports/1630LLTop_P1.MDB"_s), u"SELECT page FROM LL_Data"_s),
                 u"表示"_s);
        QCOMPARE(Load({.Report = "Other", .CharacterSet = "Big5"}), 450);
    }

    // The page moves from first to third place, a new column comes first, and the visits are now
    // captioned Calls. The 5 must still land in Visits and the 99 must not, so neither place nor
    // caption may decide where a value goes.
    void FollowsChangedColumns()
    {
        QCOMPARE(Load(), 0);
        QCOMPARE(Load({.Columns = {"M1,1,1,hits,,Hits,,Number", "M2,2,2,visits,,Calls,,Number",
                                   "D1,3,3,page,,Page,,String"},
                       .Buckets = {{"2026-3-6", {"99,5,/pie"}}}}),
                 0);
        QCOMPARE(m_store->Visits(), OldRows + u"; /pie|5.0"_s);
    }

    void ReportsOfOneNameStayApart()
    {
        const SampleExport other{
            .Report = "Top2", .ProfileName = "My-Site", .Buckets = {{"2026-3-5", {"/x,1"}}}};
        // Both exports lie in the folder during the first load, which must leave the other one's
        // files in place for the second.
        other.WriteTo(m_store->Result());
        QCOMPARE(Load(), 0);
        QCOMPARE(LoadWritten(other), 0);
        QCOMPARE(m_store->Visits(), OldRows);
        // The second report gets a database of its own, whose name is kept apart by the ending
        // "_2".
        QCOMPARE(Sql(m_store->Data("_2"), u"SELECT Page FROM LL_Data"_s), u"/x"_s);
    }

    void BadFiles_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QByteArray>("content"); // null: no file
        QTest::addColumn<int>("error"); // below 0: raised
        // Turns a short name such as cfg.ini into the export's full file name, P1_Top_cfg.ini.
        const auto row = [](const char *name, const char *file, const QByteArray &content, int error) {
            QTest::newRow(name) << SampleExport().Name(file) << content << error;
        };
        const auto meta = [](const char *from, const char *to) {
            return SampleExport().Meta().replace(from, to);
        };
        const auto metaBefore = [](const char *text) {
            return SampleExport().Meta().left(SampleExport().Meta().indexOf(text));
        };
        // Braces give a null array, which means a missing file, while "" gives an empty one. The
        // two must be reported differently, here as 30 and 32.
        row("no data", "data1.csv", {}, 30);
        row("empty data", "data1.csv", "", 32);
        // The export whose data file is replaced has two rows, so a file with one complete row is
        // too short.
        row("a row short", "data1.csv", "captions\r\n/new,1\r\n", 33);
        // The number of rows is right here, but the last line has no line end. Its 3 could be the
        // beginning of 30, so it must not be accepted.
        row("cut in a number", "data1.csv", "captions\r\n/new,1\r\n/cake,3", 33);
        // The open quote swallows the line break after it, so the last row never ends.
        row("cut in quotes", "data1.csv", "captions\r\n/new,1\r\n\"/cake\r\n", 33);
        row("no meta", "meta.csv", {}, 20);
        row("empty meta", "meta.csv", "", 207);
        // A positive status of the exporter is passed on as the error number itself, a negative
        // one is reported as 21.
        row("failed export", "meta.csv", meta("StatusCode,0", "StatusCode,3"), 3);
        row("negative status", "meta.csv", meta("StatusCode,0", "StatusCode,-1"), 21);
        row("newer exporter", "meta.csv", meta("7.1", "7.2"), 153);
        row("custom period", "meta.csv", meta("daily", "Custom"), 208);
        // The -13 is the raised error number 13, not the month from the file.
        row("no date", "meta.csv", meta("2026-3-5", "2026-13-5"), -13);
        row("short column", "meta.csv", meta("Number,,,,,,,,,,", "Number"), 305);
        row("cut before the columns", "meta.csv", metaBefore("[Column_1]"), 23);
        row("cut among the columns", "meta.csv", metaBefore("M1,"), -62);
        row("no settings", "cfg.ini", {}, 206);
        // One report is announced but no report1 line follows.
        row("no report", "cfg.ini", "[Main]\nnumExports=1\n[Export1]\nFormat=mdb\nnumReports=1\n", 313);
    }

    // Whichever file is broken, the load must fail as a whole: the old rows, the period count and
    // the export's remaining files stay as they were.
    void BadFiles()
    {
        QFETCH(QString, file);
        QFETCH(QByteArray, content);
        QCOMPARE(Load(), 0);
        // The new rows are for the day that is already stored, so a load that deleted the old rows
        // first and then failed without undoing it would be noticed.
        SampleExport{.Buckets = {{"2026-3-5", {"/new,1", "/new,2"}}}}.WriteTo(m_store->Result());
        QFile::remove(m_store->Result(file));
        if (!content.isNull())
            WriteAll(m_store->Result(file), content);
        QTEST(LoadWritten(), "error");
        QCOMPARE(m_store->Visits(), OldRows);
        QCOMPARE(Sql(m_store->Control(), Whole), u"ok; 1"_s);
        // No data row replaces help.txt, so it shows whether a failed load leaves the files for
        // another try.
        QVERIFY(QFile::exists(m_store->Result(SampleExport().Name("help.txt"))));
    }

    void ForeignDatabasesStayUntouched()
    {
        QCOMPARE(Load(), 0);
        const QByteArray foreign(5000, 'x');
        for (const QString &database : {m_store->Data(), m_store->Control()}) {
            // The data file is not restored before the second round. Both files are foreign by
            // then, and the message must name the control database.
            WriteAll(database, foreign);
            QCOMPARE(Load(), 420);
            QVERIFY(m_error.errDesc().contains(database));
            QCOMPARE(ReadAll(database), foreign);
        }
        // Now the control database is a valid one that belongs to something else. Neither loading
        // nor building missing objects may add tables to it.
        QFile::remove(m_store->Control());
        Sql(m_store->Control(), u"CREATE TABLE mine (x)"_s);
        QCOMPARE(Load(), 900);
        DataUpdater().BuildMissingDataStoreObjects(m_store->Path);
        QCOMPARE(Sql(m_store->Control(), u".tables"_s), u"mine"_s);
    }

    // One load gives up on a locked database, the next outlasts the lock. The semaphores are
    // declared before the thread because its destructor waits for it to end while it may still use
    // them.
    void WaitsForALock()
    {
        QCOMPARE(Load(), 0);
        QSemaphore locked;
        QSemaphore refused;
        std::jthread other([&] {
            Database(m_store->Data()).Transaction([&] {
                // Released inside the transaction, so the main thread goes on only once the lock
                // is held. The pause after refused keeps it held for a while when the patient load
                // begins.
                locked.release();
                refused.acquire();
                QTest::qSleep(300);
            });
        });
        locked.acquire();
        Database::LockWait = 100;
        // The result is compared only after refused is released. A failing QCOMPARE returns at
        // once, and the thread's destructor would then wait forever for a thread that is still
        // waiting for refused.
        const int impatient = Load(Large(1));
        Database::LockWait = 60'000;
        refused.release();
        QCOMPARE(impatient, 421);
        // The refused load kept its files, so they can be loaded without being written again.
        QCOMPARE(LoadWritten(), 0);
        QCOMPARE(InData(u"SELECT count(*) FROM LL_Data"_s), u"1"_s);
    }

    void FullDisk()
    {
        // The export is written outside OnFullDisk, so only the loader meets the limit.
        Large(5000).WriteTo(m_store->Result());
        QCOMPARE(OnFullDisk(10'000, [&] { return LoadWritten(); }), 400);
        // A store that could not be created must leave no files behind, not even hidden ones.
        QCOMPARE(QDir(m_store->Path).entryList(QDir::Files | QDir::Hidden), QStringList());
        QCOMPARE(Load(), 0);
        Large(5000).WriteTo(m_store->Result());
        // With a store in place, the 5000 page names alone take 170,000 bytes, more than this
        // limit, so the load fails partway and has to be undone in both databases.
        QCOMPARE(OnFullDisk(150'000, [&] { return LoadWritten(); }), 420);
        QCOMPARE(m_store->Visits(), OldRows);
        QCOMPARE(InData(Whole) + Sql(m_store->Control(), Whole), u"ok; 1ok; 1"_s);
    }

    void KilledLoader()
    {
        QCOMPARE(Load(), 0);
        const qint64 before = QFileInfo(m_store->Data()).size();
        // Large enough that rows reach the file well before the load is complete.
        Large(1'000'000).WriteTo(m_store->Result());
        QProcess loader;
        loader.start(AppInfo::ProgramPath(u"lldbManager_DataLoader"_s),
                     {m_store->Path + u", P1_Top_cfg.ini"_s});
        // Until new rows have reached the file.
        while (QFileInfo(m_store->Data()).size() == before)
            QVERIFY2(!loader.waitForFinished(2), loader.readAllStandardError());
        // The loop above fails the test if the loader ends by itself, so the kill hits a load with
        // changes already written. The next program to open the database has to undo them.
        loader.kill();
        QVERIFY(loader.waitForFinished());
        QCOMPARE(m_store->Visits(), OldRows);
        QCOMPARE(InData(Whole) + Sql(m_store->Control(), Whole), u"ok; 1ok; 1"_s);
    }

    /// A transaction over two files names a third by its full path while it is committed.
    void MovedAfterAKill()
    {
        QCOMPARE(Load(), 0);
        Large(300'000).WriteTo(m_store->Result());
        QProcess loader;
        loader.start(AppInfo::ProgramPath(u"lldbManager_DataLoader"_s),
                     {m_store->Path + u", P1_Top_cfg.ini"_s});
        // SQLite gives the shared journal of such a commit a name with "-mj". The loop also ends
        // when the loader finishes first, as the expected rows are the same then.
        while (QDir(m_store->Path).entryList({u"*-mj*"_s}).isEmpty() && !loader.waitForFinished(1)) { }
        loader.kill();
        // Not verified, because this returns false if the loader has already finished.
        loader.waitForFinished();
        // The journals still name the shared journal by its old path. SQLite takes a journal whose
        // shared one is gone as belonging to a finished commit, so both databases must already
        // hold the new load completely.
        m_store->MoveTo(u"moved"_s);
        QCOMPARE(InData(Whole) + Sql(m_store->Control(), Whole), u"ok; 1ok; 1"_s);
        QCOMPARE(InData(u"SELECT count(*) FROM LL_Data"_s), u"300000"_s);
    }

    // Four processes start on a store that none of them finds ready, so they compete to create its
    // databases.
    void LoadersShareANewStore()
    {
        std::array<QProcess, 4> loaders;
        for (char name = 'A'; QProcess & loader : loaders) {
            const SampleExport exported{.Report = QByteArray(1, name++)};
            exported.WriteTo(m_store->Result());
            loader.start(AppInfo::ProgramPath(u"lldbManager_DataLoader"_s),
                         {m_store->Path + u", "_s + exported.Name("cfg.ini")});
        }
        for (QProcess &loader : loaders)
            QVERIFY2(loader.waitForFinished(-1) && loader.exitCode() == 0, loader.readAllStandardError());
        // Which report gets which ending depends on who comes first, so only the number of rows is
        // compared.
        for (const char *ending : {"", "_2", "_3", "_4"})
            QCOMPARE(Sql(m_store->Data(ending), u"SELECT count(*) FROM LL_Data"_s), u"2"_s);
    }

    void MovedStore()
    {
        QCOMPARE(Load(), 0);
        // "new" is the parent of "new/inner", so after the second move the outdated paths still
        // begin with the new place. Comparing just the beginnings would miss that.
        for (const QString &place : {u"new/inner"_s, u"new"_s}) {
            m_store->MoveTo(place);
            LinkTables links;
            QVERIFY(links.hasNeedForLinkTableRepair(m_store->Path));
            QCOMPARE(links.Error()->errNum, 423);
            // Loading a different report repairs the links of the whole store. Three links must
            // exist, and all three must point below the present path into a folder beginning with
            // L or E.
            QCOMPARE(Load({.Report = "Other"}), 0);
            QCOMPARE(
                Sql(m_store->Control(),
                    u"SELECT count(*), sum(File GLOB '%1/[LE]*') FROM LinkedTables"_s.arg(m_store->Path)),
                u"3|3"_s);
            QCOMPARE(DBTools::getRecordSet(m_store->Control(), u"SELECT Page FROM llDATA_P1_1630LLTop"_s),
                     (Database::Rows{{u"/tea"_s}, {u"/cake"_s}}));
        }

        // A deleted data file is not a moved one: no repair is called for, and its report is no
        // longer listed.
        QFile::remove(m_store->Data("_2"));
        QVERIFY(!LinkTables().hasNeedForLinkTableRepair(m_store->Path));
        QCOMPARE(Sql(m_store->Control(), u"SELECT ReportGuid FROM ProfileReportList"_s), u"1630LLTop"_s);
        QFile::remove(m_store->Data());
        m_store->MoveTo(u"last"_s);
        LinkTables links;
        // The only report's data file is gone, so the repair ends with 424, but a new load must
        // still create the file again.
        links.dbRepairLinkedTableEntries(m_store->Path);
        QCOMPARE(links.Error()->errNum, 424);
        QCOMPARE(Load(), 0);
        QCOMPARE(m_store->Visits(), OldRows);
    }

    // Takes newer columns and views out of the databases to make them look older, then expects the
    // next load to put them back.
    void Versions()
    {
        QCOMPARE(Load(), 0);
        // The index goes first because SQLite refuses to drop a column that an index uses.
        const QString withoutRunTime =
            u"DROP INDEX Control_ExportStats_PrimaryKey; ALTER TABLE Control_ExportStats DROP RunTime;"_s;
        const QString definitions = m_store->File(u"External_Data/Control_ED.MDB"_s);
        QCOMPARE(InData(withoutRunTime) + Sql(definitions, u"ALTER TABLE ED_Definitions DROP DecimalSymbol"_s)
                     + Sql(m_store->Control(),
                           u"DROP VIEW JoinedColumnsInUse; DROP VIEW JoinedColumnsNotInEDDefs; "
                           "ALTER TABLE Control_Version DROP MinorVersion;"_s
                               + withoutRunTime),
                 QString());
        QCOMPARE(Load({.Buckets = {{"2026-3-6", {"/pie,5"}}}}), 0);
        QCOMPARE(Sql(m_store->Control(), u"SELECT Version, MinorVersion FROM Control_Version"_s),
                 u"7.1|7.1b"_s);
        // quote() makes the difference visible: the row from before the column was added again
        // gets a single space, the newly loaded one an empty string.
        QCOMPARE(InData(u"SELECT quote(RunTime) FROM Control_ExportStats ORDER BY rowid"_s), u"' '; ''"_s);
        // The count is 0, but the query can only be answered if the column is back.
        QCOMPARE(Sql(definitions, u"SELECT count(DecimalSymbol) FROM ED_Definitions"_s), u"0"_s);

        Sql(m_store->Control(), u"UPDATE Control_Version SET Version = '8.0'"_s);
        QCOMPARE(Load(), 5);
        QVERIFY(m_error.errDesc().contains("data store schema version detected=[8.0]"_L1));
    }

    void LogLevels_data()
    {
        QTest::addColumn<QByteArray>("settings");
        QTest::addColumn<QByteArray>("levels");
        // The switch is compared exactly, so "On" does not turn logging on.
        QTest::newRow("not exactly on") << "LogErrors=On\nLogDebugLevel=2"_ba
                                        << ""_ba;
        QTest::newRow("no level") << "LogErrors=on"_ba
                                  << "0"_ba;
        QTest::newRow("completed work") << "LogErrors=on\nLogDebugLevel=1"_ba
                                        << "01"_ba;
        QTest::newRow("all") << "LogErrors=on\nLogDebugLevel=2"_ba
                             << "012"_ba;
    }

    void LogLevels()
    {
        QFETCH(QByteArray, settings);
        Configure(settings);
        Error error;
        for (const int level : {0, 1, 2})
            error.LogError(level);
        QByteArray levels;
        // Skips the first line and collects the second tab-separated field of the others, which is
        // the level. The empty piece after the last line break has no such field and adds nothing.
        for (const QByteArray &line : Log().split('\n').mid(1))
            levels += line.split('\t').value(1);
        QTEST(levels, "levels");
    }

    void DebuggingKeepsFilesAndTimesSteps()
    {
        Configure("debug=on\ntimerresults=on");
        QCOMPARE(Load(), 0);
        // Works only because debug=on kept the files of the first load. Loading the same period
        // again replaces its rows, so they do not double.
        QCOMPARE(LoadWritten(), 0);
        QCOMPARE(m_store->Visits(), OldRows);
        QVERIFY(ReadAll(m_home.File(u"statuslogs/lldbManagerTimer.log"_s))
                    .contains(")  {LoadLLData: Parse Meta} meta: /"));
    }

    // Follows a request file through the exporter into the store, adding one missing piece after
    // another. The request must survive the failed attempts, since the same file is used until one
    // succeeds.
    void ExportRun()
    {
        Configure("LogErrors=on\nLogDebugLevel=1");
        DataUpdater updater;
        updater.BuildMissingDataStoreObjects(m_store->Path);
        const QString request = m_store->File(u"temp/RDE_Requests/ask.ini"_s);
        WriteAll(
            request,
            "[Main]\r\nnumExports=1\r\n[Export1]\r\nusername=Ren\xE9\r\nSource=Excel\r\nprofile={P-1}\r\n"
            "Format=mdb\r\nnumReports=1\r\nreport1=1630LLTop\r\n");
        QString name = u"ask.ini"_s;
        const auto update = [&] {
            // Called by name on the same thread, the slot runs directly, so it can change name
            // through the reference before the call returns.
            QMetaObject::invokeMethod(&updater, "UpdateLLData", Q_ARG(QString, m_store->Path),
                                      Q_ARG(QString &, name));
            return updater.Error()->errNum;
        };
        QCOMPARE(update(), 151);

        const QString folder = m_home.File(u"the exporter"_s);
        SampleExport().WriteTo(folder);
        // Stands in for the exporter: it changes to its own folder, keeps a copy of the request it
        // is given, and puts the sample files into RDE_Results next to the request's folder. The
        // blank in the folder's name shows whether the path is passed on in one piece.
        WriteAll(folder + u"/batch_export.bat"_s,
                 "#!/bin/sh\ncd \"${0%/*}\" && cp \"$1\" seen && cp P1_* \"${1%/*}/../RDE_Results\"\n");
        QFile::setPermissions(folder + u"/batch_export.bat"_s, QFile::ReadOwner | QFile::ExeOwner);
        const auto prefer = [](const QString &key, const QString &value) {
            RegistryKey::SetValue(u"HKEY_LOCAL_MACHINE"_s,
                                  uR"(SOFTWARE\JavaSoft\Prefs\com\loglumen\docutil\rde)"_s, key, value);
        };
        // Java writes preferences to the registry with "/" before a capital letter and "//" for a
        // backslash, so the key means InstallPath and the value is a path with backslashes.
        prefer(u"/Install/Path"_s, QString(folder).replace(u"/"_s, u"//"_s));
        prefer(u"/Version"_s, u"6.5"_s);
        QCOMPARE(update(), 153);

        // Versions must be compared as numbers: as text, 10.1 would sort before the refused 6.5.
        prefer(u"/Version"_s, u"10.1"_s);
        QCOMPARE(update(), 0);
        QCOMPARE(name, u"P1_Top_cfg.ini"_s);
        const QByteArray seen = ReadAll(folder + u"/seen"_s);
        // The internal name 1630LLTop has to reach the exporter as Top, and the single byte of the
        // é must pass through unchanged.
        QVERIFY2(seen.contains("report1=Top") && seen.contains("Ren\xE9"), seen);
        QCOMPARE(m_store->Visits(), OldRows);
        QVERIFY(!QFile::exists(request));
        QCOMPARE(QDir(m_store->Result()).entryList({u"P1_*"_s}), QStringList());
        QVERIFY(Log().contains("Update LL Data Successful ("));
    }
};

QTEST_GUILESS_MAIN(ExportLoadTest)
#include "ExportLoadTest.moc"
