/*
 * Checks CDataStore against real files: the bytes it writes, its sorting and cursors, how the
 * changes of two stores merge by time, and what remains when a save meets a full disk, a held lock
 * or a killed process. Content turns a store into one short text and Change applies a short text
 * of edits, so most tests compare strings. A new folder is made before each test function and data
 * row. Two tests start this same program again as a child process, and main picks a save loop
 * instead of the tests by looking at the first argument.
 */
#include "core/CDataStore.h"
#include "platform/FileLock.h"
#include "platform/Questions.h"
#include "support/FullDisk.h"
#include "support/WholeFiles.h"

#include <QProcess>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {
// Used both by the child processes, as their number of saves, and by TwoProcesses, which works out
// its expected counts from it.
constexpr int SavesOfEach = 1000;

/// The store's content as "record(field=value,...)...".
QString Content(CDataStore &store)
{
    // The walk moves the store's own record and field cursors, so a caller that needs a current
    // record has to select it again afterwards.
    QString text;
    for (store.FirstRecord(); !store.BadRecord(); store.NextRecord()) {
        QStringList fields;
        for (store.FirstField(); !store.BadField(); store.NextField())
            fields << store.FieldName() + u'=' + store.FieldValue();
        text += store.RecordName() + u'(' + fields.join(u',') + u')';
    }
    return text;
}

/// Applies changes such as "r.x=1" (set), "r.x-" (delete the field) and "r-" (the record).
void Change(CDataStore &store, const QString &changes)
{
    // Each change is cut at its first dot and then at its first equals sign: "r.x=1" gives record
    // r, field x and value 1. Blanks separate the changes, so a value can't contain one. A QVERIFY
    // that fails in here returns from this helper only; the calling test carries on, already
    // marked as failed.
    for (const QString &change : changes.split(u' ', Qt::SkipEmptyParts)) {
        const QString record = change.section(u'.', 0, 0);
        if (record.endsWith(u'-')) {
            QVERIFY(store.DeleteRecord(record.chopped(1)));
            continue;
        }
        // Makes the record current, which the field calls below depend on. It returns false for a
        // record that already exists, so the result isn't checked.
        store.AddRecord(record);
        const QString field = change.section(u'.', 1);
        if (field.endsWith(u'-'))
            QVERIFY(store.DeleteField(field.chopped(1)));
        else
            QVERIFY(store.SetRecordValue(field.section(u'=', 0, 0), field.section(u'=', 1)));
    }
}

// Drops the result of Load, because many tests begin with a file that doesn't exist yet.
CDataStore Opened(const QString &path, bool multiUser = true)
{
    CDataStore store;
    store.SetFileName(path);
    store.Load(multiUser);
    return store;
}
} // namespace

class CDataStoreTest : public QObject {
    Q_OBJECT

private slots:
    void init();
    void Bytes();
    void Texts_data();
    void Texts();
    void OrderAndCursors();
    void WalkThatDeletes_data();
    void WalkThatDeletes();
    void Merging_data();
    void Merging();
    void DamagedFiles();
    void FullDisk();
    void WrittenInManyPieces();
    void TakenLock();
    void TwoProcesses();
    void KilledWhileSaving();

private:
    QString File(const QString &name = u"store.dat"_s) const { return m_folder->filePath(name); }

    std::unique_ptr<QTemporaryDir> m_folder;
};

void CDataStoreTest::init()
{
    // Replacing the old folder object deletes its directory, so no store, lock or .bad file
    // reaches the next test.
    m_folder = std::make_unique<QTemporaryDir>();
}

void CDataStoreTest::Bytes()
{
    const QByteArray expected = QByteArray::fromHex("4B56445330303030 01000000"
                                                    "010041 01000000 0100 01000000 01000000"
                                                    "010062 010063");
    CDataStore store;
    store.SetFileName(File());
    // The blanks around " A " and "b " must not reach the file: the expected bytes and the
    // reloaded content both have the bare names.
    store.AddRecord(u" A "_s);
    QVERIFY(store.AddField(u"b "_s));
    store.SetFieldValue(u"c"_s);
    QVERIFY(store.Save());
    QCOMPARE(ReadAll(File()), expected);
    QVERIFY(!QFile::exists(File(u"~store.dat.lck"_s)));
    CDataStore again = Opened(File());
    QCOMPARE(Content(again), u"A(b=c)"_s);
}

void CDataStoreTest::Texts_data()
{
    QTest::addColumn<QString>("text");
    QTest::newRow("empty") << QString();
    QTest::newRow("ANSI") << u"caf\u00e9 \u20ac 100% \u0081"_s;
    QTest::newRow("other script") << u"\u041f\u0440\u0438\u0432\u0435\u0442, \U0001F600"_s;
    QTest::newRow("mixed lines") << u"one\r\n\u4e2d\u6587\r\n\r\nend%\r\n"_s;
    QTest::newRow("the mark itself") << u"a%EF%BB%BFb"_s;
    // The names are one character longer than the text, so here the value is 65534 long while the
    // record and field names already have 65535.
    QTest::newRow("longest short form") << QString(65534, u'x');
    QTest::newRow("shortest long form") << QString(65535, u'x');
    QTest::newRow("long") << QString(200000, u'\u00e9');
}

void CDataStoreTest::Texts()
{
    QFETCH(QString, text);
    CDataStore store;
    store.SetFileName(File());
    store.AddRecord(u"r"_s + text);
    store.SetRecordValue(u"f"_s + text, text);
    QVERIFY(store.Save());
    CDataStore again = Opened(File(), false);
    QCOMPARE(again.RecordCount(), 1);
    // Asks with capital R and F to show that names match regardless of case. The default "missing"
    // tells a stored empty value from one that wasn't found.
    QCOMPARE(again.GetValue(u"R"_s + text, u"F"_s + text, u"missing"_s), text);
}

void CDataStoreTest::OrderAndCursors()
{
    CDataStore store;
    Change(store, u"2.b=1 11.a=1 1.B=2 10.a=1 1.a=3 1.b=4"_s);
    // Names sort as text, not as numbers, so 10 and 11 come before 2. Setting 1.b after 1.B
    // changes the one field to 4 and keeps its first spelling.
    QCOMPARE(Content(store), u"1(a=3,B=4)10(a=1)11(a=1)2(b=1)"_s);
    QVERIFY(!store.AddRecord(u"10"_s));
    QCOMPARE(store.RecordName(), u"10"_s);
    // SetValue doesn't create a missing field, unlike SetRecordValue, and leaves no current field
    // behind.
    QVERIFY(!store.SetValue(u"10"_s, u"missing"_s, u"x"_s));
    QCOMPARE(store.GetValue(u"1"_s, u"b"_s), u"4"_s);
    QVERIFY(store.BadField());
    QVERIFY(!store.AddRecord(u"  "_s));
    QVERIFY(store.BadRecord());
    // After the refused blank name there is no current record; stepping back from that state lands
    // on the last one.
    store.PreviousRecord();
    QCOMPARE(store.RecordName(), u"2"_s);

    CDataStore exact;
    exact.SetCaseSensitive(true);
    Change(exact, u"b.x=1 B.x=2 a.x=3"_s);
    // With case respected, B and b are two records, and capitals sort before small letters.
    QCOMPARE(Content(exact), u"B(x=2)a(x=3)b(x=1)"_s);
}

void CDataStoreTest::WalkThatDeletes_data()
{
    QTest::addColumn<bool>("forward");
    QTest::newRow("forward") << true;
    QTest::newRow("backward") << false;
}

void CDataStoreTest::WalkThatDeletes()
{
    QFETCH(bool, forward);
    CDataStore store;
    Change(store, u"a.1=x a.2=x a.3=x a.4=x b.1=x c.1=x d.1=x"_s);
    const auto sorted = [](QStringList list) {
        list.sort();
        return list.join(QString());
    };
    QStringList records;
    // Deleting the current record must neither end the walk nor skip or repeat a neighbour. Each
    // name has to turn up exactly once in both directions; the lists are sorted before comparing
    // because the backward walk collects them in reverse.
    forward ? store.FirstRecord() : store.LastRecord();
    for (; !store.BadRecord(); forward ? store.NextRecord() : store.PreviousRecord()) {
        records << store.RecordName();
        if (store.RecordName() != u"a")
            store.DeleteRecord(store.RecordName());
    }
    QCOMPARE(sorted(records), u"abcd"_s);

    QStringList fields;
    store.FindRecord(u"A"_s);
    forward ? store.FirstField() : store.LastField();
    for (; !store.BadField(); forward ? store.NextField() : store.PreviousField()) {
        fields << store.FieldName();
        if (store.FieldName() != u"3")
            store.DeleteField(store.FieldName());
    }
    QCOMPARE(sorted(fields), u"1234"_s);
    QCOMPARE(Content(store), u"a(3=x)"_s);
}

void CDataStoreTest::Merging_data()
{
    QTest::addColumn<QStringList>("changes"); // "A:..." and "B:...", in the order of time
    QTest::addColumn<QString>("expected");
    QTest::newRow("two fields") << QStringList{u"A:r.p=1"_s, u"B:r.q=2"_s} << u"r(p=1,q=2,x=0,y=0)"_s;
    QTest::newRow("B later") << QStringList{u"A:r.x=1"_s, u"B:r.x=2"_s} << u"r(x=2,y=0)"_s;
    QTest::newRow("A later") << QStringList{u"B:r.x=2"_s, u"A:r.x=1"_s} << u"r(x=1,y=0)"_s;
    QTest::newRow("field deleted") << QStringList{u"A:r.x-"_s, u"B:r.y=2"_s} << u"r(y=2)"_s;
    QTest::newRow("field deleted, then set") << QStringList{u"B:r.x-"_s, u"A:r.x=1"_s} << u"r(x=1,y=0)"_s;
    // The deletion removes only what is older than itself: x=0 and y=0 go, and B's later x=2
    // brings the record back without y.
    QTest::newRow("record deleted first") << QStringList{u"A:r-"_s, u"B:r.x=2"_s} << u"r(x=2)"_s;
    // "Last" refers to the order of saving: B deletes first in time but saves second, and A's
    // newer z=1 has to survive that.
    QTest::newRow("record deleted last") << QStringList{u"B:r-"_s, u"A:r.z=1"_s} << u"r(z=1)"_s;
    QTest::newRow("both delete") << QStringList{u"A:r-"_s, u"B:r-"_s} << QString();
    QTest::newRow("deleted and made anew")
        << QStringList{u"B:r-"_s, u"B:r.n=1"_s, u"A:s.x=1"_s} << u"r(n=1)s(x=1)"_s;
}

void CDataStoreTest::Merging()
{
    QFETCH(QStringList, changes);
    CDataStore first = Opened(File());
    Change(first, u"r.x=0 r.y=0"_s);
    QVERIFY(first.Save());

    CDataStore a = Opened(File());
    CDataStore b = Opened(File());
    for (const QString &change : changes) {
        Change(change.startsWith(u'A') ? a : b, change.mid(2));
        // Keeps the times of successive changes apart, since the merge goes by them.
        QTest::qSleep(2);
    }
    // A saves first in every row, whoever made the later change. In "A later" B therefore saves
    // last and still has to yield to A's x=1.
    QVERIFY(a.Save());
    QVERIFY(b.Save());
    QTEST(Content(b), "expected");
    CDataStore file = Opened(File());
    QTEST(Content(file), "expected");
    QVERIFY(a.Save()); // nothing of its own is new: it takes over the file's
    QTEST(Content(a), "expected");
}

void CDataStoreTest::DamagedFiles()
{
    CDataStore store = Opened(File());
    Change(store, u"r.x=1 r.y=2 s.z=3"_s);
    store.Save();
    const QByteArray whole = ReadAll(File());
    // Two records and three fields make five times of eight bytes each, 40 bytes ahead of the
    // marker. A file cut before that point must load as empty, and one cut anywhere after it must
    // still give all its records.
    const qsizetype records = whole.indexOf("RKX2FILETIMESTAMP") - 5 * 8;

    for (qsizetype length = 0; length < whole.size(); ++length) {
        WriteAll(File(u"cut.dat"_s), whole.first(length));
        CDataStore cut = Opened(File(u"cut.dat"_s));
        QCOMPARE(Content(cut), length < records ? QString() : u"r(x=1,y=2)s(z=3)"_s);
    }
    QByteArray huge = whole;
    // Puts the largest positive 32-bit number, low byte first, where Bytes has 01000000 for a
    // store with one record.
    huge.replace(8, 4, QByteArray::fromHex("ffffff7f"));
    for (const QByteArray &bytes : {huge, QByteArray("not a store at all"), QByteArray(100, '\xff')}) {
        for (const bool multiUser : {true, false}) {
            WriteAll(File(), bytes);
            // Removed in each round, so that the comparison below sees the copy made by this save
            // and not an earlier one.
            QFile::remove(File(u"store.dat.bad"_s));
            CDataStore damaged = Opened(File(), multiUser);
            QCOMPARE(damaged.RecordCount(), 0);
            Change(damaged, u"new.x=1"_s);
            QVERIFY(damaged.Save());
            QCOMPARE(ReadAll(File(u"store.dat.bad"_s)), bytes);
            QCOMPARE(Opened(File()).RecordCount(), 1);
        }
    }
}

void CDataStoreTest::FullDisk()
{
    CDataStore store = Opened(File());
    Change(store, u"r.x=1"_s);
    QVERIFY(store.Save());
    const QByteArray before = ReadAll(File());
    // Goes into r, which Change left current. With 100000 characters it can't fit into the 10'000
    // bytes allowed below.
    store.SetRecordValue(u"x"_s, QString(100000, u'x'));

    // The true as second argument keeps the save from asking; the plain Save further down does
    // ask, which makes one question in all.
    QVERIFY(!OnFullDisk(10'000, [&] { return store.Save(false, true); }));
    Questions::AnswerBeforehand({2}); // Abort
    QVERIFY(!OnFullDisk(10'000, [&] { return store.Save(); }));
    QCOMPARE(Questions::TakeAsked().size(), 1);
    QCOMPARE(ReadAll(File()), before);
    QVERIFY(store.Save());
    QCOMPARE(Opened(File()).GetValue(u"r"_s, u"x"_s).size(), 100000);
}

void CDataStoreTest::WrittenInManyPieces()
{
    CDataStore store = Opened(File());
    for (int i = 0; i < 20'000; ++i)
        Change(store, u"r%1.x=%1"_s.arg(i));
    CDataStore other = Opened(File());
    // There was no file before, so a failed first save must not leave a partial one under the real
    // name.
    QVERIFY(!OnFullDisk(300'000, [&] { return store.Save(false, true); }));
    QVERIFY(!QFile::exists(File()));

    // The later change wins only if the times at the file's very end have come through.
    Change(other, u"r9999.x=earlier"_s);
    Change(store, u"r9999.x=later"_s);
    QVERIFY(store.Save());
    QVERIFY(other.Save());
    QCOMPARE(other.GetValue(u"r9999"_s, u"x"_s), u"later"_s);
    CDataStore loaded = Opened(File());
    QCOMPARE(Content(loaded), Content(store));
}

void CDataStoreTest::TakenLock()
{
    FileLock lock(FileLock::PathFor(File()));
    CDataStore store = Opened(File(), false);
    // While another holder has the lock, a silent save just fails, and the next one, which may
    // ask, says that the file is in use. Once the lock is released the same store can be saved
    // without loading it again.
    QVERIFY(!store.Save(true, true));
    QVERIFY(Questions::TakeAsked().isEmpty());
    Questions::AnswerBeforehand({1});
    QVERIFY(!store.Save(true, false));
    QVERIFY(Questions::TakeAsked().constFirst().Text.contains("in use"_L1));
    lock.Release();
    QVERIFY(store.Save(true, true));
}

void CDataStoreTest::TwoProcesses()
{
    QProcess processes[2];
    for (int i = 0; i < 2; ++i)
        processes[i].start(QCoreApplication::applicationFilePath(),
                           {u"--change"_s, File(), QString::number(i)});
    for (QProcess &process : processes) {
        QVERIFY(process.waitForFinished(120000));
        QCOMPARE(process.exitCode(), 0);
    }
    const CDataStore store = Opened(File());
    // Each process adds 1000 numbered records and one counter, 2002 in all. If one save overwrote
    // the other process's work, records would be lacking here.
    QCOMPARE(store.RecordCount(), 2 * (SavesOfEach + 1));
    for (const QString &process : {u"0"_s, u"1"_s}) {
        QCOMPARE(store.GetValue(u"Counter"_s + process, u"n"_s), QString::number(SavesOfEach));
        for (int i = 1; i <= SavesOfEach; ++i)
            QCOMPARE(store.GetValue(process + u'-' + QString::number(i), u"n"_s), QString::number(i));
    }
}

void CDataStoreTest::KilledWhileSaving()
{
    CDataStore store = Opened(File());
    for (int i = 0; i < 2000; ++i)
        Change(store, u"r%1.a=x r%1.b=0"_s.arg(i));
    QVERIFY(store.Save());
    for (int i = 0; i < 100; ++i) {
        QProcess process;
        process.start(QCoreApplication::applicationFilePath(), {u"--save"_s, File()});
        QVERIFY(process.waitForReadyRead()); // it saves from now on
        // A random wait of less than 20 ms lets the kill strike at different points of a save over
        // the hundred rounds.
        QThread::usleep(QRandomGenerator::global()->bounded(20000));
        process.kill();
        QVERIFY(process.waitForFinished());
        CDataStore left;
        left.SetFileName(File());
        QVERIFY(left.Load(true));
        QCOMPARE(left.RecordCount(), 2000);
    }
    // Whatever the killed processes left beside the file must not block a later save.
    QVERIFY(store.Save());
}

namespace {
int ChangeOwnRecords(const QString &path, const QString &process)
{
    CDataStore store = Opened(path);
    for (int i = 1; i <= SavesOfEach; ++i) {
        const QString number = QString::number(i);
        // For process 0 and number 5 this becomes "Counter0.n=5 0-5.n=5": one record that is
        // overwritten every time and one that is new.
        Change(store, u"Counter%1.n=%2 %1-%2.n=%2"_s.arg(process, number));
        if (!store.Save(false, true))
            return 1;
        QThread::usleep(QRandomGenerator::global()->bounded(500));
    }
    return 0;
}

int SaveForEver(const QString &path)
{
    CDataStore store = Opened(path);
    std::puts("ready");
    // Output to a pipe is buffered; without the flush the parent would wait in vain for "ready".
    std::fflush(stdout);
    for (int i = 0;; ++i) {
        // Changes only a field that the parent has already saved, so the number of records stays
        // at 2000 whenever the kill comes.
        store.SetValue(u"r7"_s, u"b"_s, QString::number(i));
        store.Save(false, true);
    }
}
} // namespace

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    const QStringList arguments = QCoreApplication::arguments();
    // Has to come before qExec, which would take these arguments for its own. value(1) gives an
    // empty string when the program is started without any.
    if (arguments.value(1) == u"--change")
        return ChangeOwnRecords(arguments.at(2), arguments.at(3));
    if (arguments.value(1) == u"--save")
        return SaveForEver(arguments.at(2));
    CDataStoreTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "CDataStoreTest.moc"
