/*
 * Checks CFile on real files: what each open mode does to existing content, how lines and code
 * pages are read and written, which openings may coexist, and how failures are reported. Most
 * tests put bytes into one file with Write, work on it through CFile and compare the raw bytes
 * with Content, so CFile never vouches for itself. Failures show in two ways: OpenFile returns
 * false when its last argument is false, and otherwise a question is asked and a RunTimeError
 * thrown.
 */
#include "core/CFile.h"
#include "platform/Localisation.h"
#include "platform/Questions.h"
#include "platform/RunTimeError.h"
#include "support/WholeFiles.h"

#include <QTemporaryDir>
#include <QTest>

using namespace Qt::StringLiterals;

class CFileTest : public QObject {
    Q_OBJECT

private slots:
    void init();
    void Modes_data();
    void Modes();
    void LinkIsReplaced();
    void Lines_data();
    void Lines();
    void BytesAndCodePages();
    void Locks_data();
    void Locks();
    void LostLockFile();
    void Refused();
    void FullDisk();

private:
    QString Path(const QString &name = u"file.txt"_s) const { return m_folder->filePath(name); }
    void Write(const QByteArray &bytes) const { WriteAll(Path(), bytes); }
    QByteArray Content() const { return ReadAll(Path()); }

    std::unique_ptr<QTemporaryDir> m_folder;
};

void CFileTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
}

void CFileTest::Modes_data()
{
    QTest::addColumn<int>("mode");
    QTest::addColumn<bool>("opensMissing");
    QTest::addColumn<QByteArray>("afterWriting"); // "new" as a line into "old content"
    QTest::newRow("read") << 1 << false << QByteArray();
    QTest::newRow("write") << 2 << true << QByteArray("new\r\n");
    QTest::newRow("append") << 3 << true << QByteArray("old contentnew\r\n");
    // Writes over the start without shortening the file: the five bytes of "new\r\n" replace "old
    // c" and leave "ontent".
    QTest::newRow("bytes") << 4 << true << QByteArray("new\r\nontent");
    QTest::newRow("read bytes") << 6 << false << QByteArray();
    QTest::newRow("append shared") << 7 << true << QByteArray("old contentnew\r\n");
}

void CFileTest::Modes()
{
    QFETCH(int, mode);
    QFETCH(QByteArray, afterWriting);
    CFile file;
    // Where a mode opens a missing file it also creates it, so the old content is written only
    // after this check.
    QTEST(file.OpenFile(Path(), mode, true, false), "opensMissing");
    file.CloseFile();
    Write("old content");
    QVERIFY(file.OpenFile(Path(), mode, true, false));
    // An empty expectation marks the modes that only read; for them writing must throw.
    if (afterWriting.isEmpty()) {
        QCOMPARE(file.ReadFile(), u"old content"_s);
        QVERIFY_EXCEPTION_THROWN(file.WriteLine(u"new"_s), RunTimeError);
        return;
    }
    file.WriteLine(u"new"_s);
    // Taken before closing, so the length has to include what was just written.
    QCOMPARE(file.Length(), afterWriting.size());
    file.CloseFile();
    QVERIFY(!file.IsOpen() && file.Name().isEmpty());
    QCOMPARE(Content(), afterWriting);
}

/// One that came in an archive can lead to any file of the user's.
void CFileTest::LinkIsReplaced()
{
    const QString own = m_folder->filePath(u"own"_s);
    WriteAll(own, "the user's");
    QVERIFY(QFile::link(own, Path()));
    CFile file;
    // WriteText empties the file it opens, so following the link would wipe out the file it leads
    // to.
    file.OpenFile(Path(), CFile::WriteText);
    file.CloseFile();
    QCOMPARE(ReadAll(own), "the user's");
}

void CFileTest::Lines_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<QStringList>("lines");
    // A pair \r\n ends one line, but \r\r ends two, hence the empty line between c and d. An end
    // at the last byte adds no empty line after it.
    QTest::newRow("all ends") << QByteArray("a\r\nb\nc\r\rd\r\n\r\ne")
                              << QStringList{u"a"_s, u"b"_s, u"c"_s, {}, u"d"_s, {}, u"e"_s};
    QTest::newRow("end at the last byte") << QByteArray("a\r") << QStringList{u"a"_s};
    // With 255 characters the \r is byte 256 and its \n byte 257, so the pair lies across a
    // 256-byte boundary; with 256 and 1024 the whole pair comes just after one.
    for (const int length : {255, 256, 1024}) { // where looking ahead goes on
        const QByteArray line(length, 'x');
        QTest::addRow("long %d", length)
            << line + "\r\n" + line << QStringList{QString(length, u'x'), QString(length, u'x')};
    }
}

void CFileTest::Lines()
{
    QFETCH(QByteArray, bytes);
    Write(bytes);
    CFile file;
    file.OpenFile(Path(), CFile::ReadText);
    QStringList lines;
    while (!file.EndOfFile())
        lines << file.ReadLine();
    QTEST(lines, "lines");
    QVERIFY_EXCEPTION_THROWN(file.ReadLine(), RunTimeError);
}

void CFileTest::BytesAndCodePages()
{
    CFile file;
    file.SetCodePage(Localisation::Utf8);
    QVERIFY(file.OpenFile(Path(), CFile::ReadWriteBytes));
    file.WritePartialLine(u"caf\u00e9 \u4e2d"_s);
    // Position and length count bytes, starting at 1: "café" is four characters but five bytes in
    // UTF-8. The "!" written next still goes to the end, so reading must not move the place for
    // writing.
    QCOMPARE(file.Read(1, 5), u"caf\u00e9"_s);
    file.WritePartialLine(u"!"_s);
    QCOMPARE(file.ReadFile(), u"caf\u00e9 \u4e2d!"_s);
    // Opening again drops the UTF-8 setting: the euro sign is then written as the single byte 80
    // and the Chinese character as a question mark. WritePartialLine has no effect in this mode,
    // so "nothing" is absent from the result.
    file.OpenFile(Path(), CFile::AppendText);
    file.WritePartialLine(u"nothing"_s);
    file.WriteLine(u"\u20ac\u4e2d"_s);
    file.CloseFile();
    QCOMPARE(Content(), "caf\xC3\xA9 \xE4\xB8\xAD!\x80?\r\n");
    QVERIFY_EXCEPTION_THROWN(file.ReadFile(), RunTimeError);
}

void CFileTest::Locks_data()
{
    QTest::addColumn<int>("first");
    QTest::addColumn<int>("second");
    QTest::addColumn<bool>("together");
    QTest::newRow("two readers") << 1 << 6 << true;
    QTest::newRow("reader and shared log") << 5 << 7 << true;
    QTest::newRow("writer keeps out readers") << 4 << 1 << false;
    QTest::newRow("reader keeps out writers") << 1 << 2 << false;
    QTest::newRow("two writers") << 4 << 4 << false;
}

void CFileTest::Locks()
{
    QFETCH(int, first);
    QFETCH(int, second);
    Write("content");
    CFile one;
    CFile two;
    QVERIFY(one.OpenFile(Path(), first));
    QTEST(two.OpenFile(Path(), second, false, false), "together");
    // A refused opening must not touch the file, which matters most for mode 2, since that would
    // empty it.
    QCOMPARE(Content(), "content");
}

void CFileTest::LostLockFile()
{
    CFile one;
    CFile two;
    QVERIFY(one.OpenFile(Path(), CFile::ReadWriteBytes, false, false));
    one.CloseAndDelete();
    QVERIFY(!QFile::exists(Path()));
    QVERIFY(two.OpenFile(Path(), CFile::ReadWriteBytes, false, false));
    // The first object gave up the file and the second now holds a new one of the same name.
    // Nothing left from the first opening may let this one through.
    QVERIFY(!one.OpenFile(Path(), CFile::ReadWriteBytes, false, false));
}

void CFileTest::Refused()
{
    CFile file;
    // A static setting, so it stays in force for the tests that follow in this run.
    CFile::RetryForMs = 300;
    Questions::AnswerBeforehand({2});
    try {
        file.OpenFile(Path(), CFile::ReadText);
        QFAIL("The file was opened.");
    } catch (const RunTimeError &error) {
        QCOMPARE(error.Number, ErrorNumber::FileNotFound);
        QCOMPARE(error.Source, u"CFile.OpenFile"_s);
    }
    const auto asked = Questions::TakeAsked();
    QCOMPARE(asked.size(), 1);
    QVERIFY(asked.first().Text.startsWith(u"Error opening "_s + Path()));
}

void CFileTest::FullDisk()
{
    CFile file;
    if (!QFile::exists(u"/dev/full"_s))
        QSKIP("This system has no /dev/full.");
    // Linux lets this device be opened but fails every write to it with "no space left". The error
    // may appear only when buffered text is flushed, so closing belongs inside the try as well,
    // and the file must count as closed afterwards.
    QVERIFY(file.OpenFile(u"/dev/full"_s, CFile::AppendTextShared));
    try {
        file.WriteLine(u"lost"_s);
        file.CloseFile();
        QFAIL("The write counted as done.");
    } catch (const RunTimeError &error) {
        QCOMPARE(error.Number, ErrorNumber::DiskFull);
        QVERIFY(!file.IsOpen());
    }
}

QTEST_GUILESS_MAIN(CFileTest)
#include "CFileTest.moc"
