/*
 * Checks the file helpers in GlobalModule, modRankora, CZip, clsUnCompress and CFileList:
 * character sets, unpacking, zipping, copying, appending and removing. The tests build small trees
 * in a new temporary folder with Write, call one helper and read the results back as raw bytes.
 * Many of them then repeat the call with a missing or broken source, to show that the target stays
 * as it was. Some helpers depend on process-wide state, the current directory and UnattendedRun,
 * which the tests that change it put back.
 */
#include "core/CZip.h"
#include "core/Containers.h"
#include "core/GlobalModule.h"
#include "core/clsUnCompress.h"
#include "core/modRankora.h"
#include "platform/RunTimeError.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QDir>
#include <QTest>

#include <zip.h>

using namespace Qt::StringLiterals;

class FilesTest : public QObject {
    Q_OBJECT

private slots:
    void init();
    void DeclaredCharset();
    void Expanding_data();
    void Expanding();
    void Inflating();
    void Zipping();
    void RemovingDirectories();
    void Copying();
    void CopyingDirectories();
    void Appending();

private:
    QString Path(const QString &name) const { return m_folder->filePath(name); }
    void Write(const QString &name, const QByteArray &bytes) const { WriteAll(Path(name), bytes); }
    QByteArray Read(const QString &name) const { return ReadAll(Path(name)); }

    TestHome m_home;
    std::unique_ptr<QTemporaryDir> m_folder;
};

void FilesTest::init()
{
    m_folder = std::make_unique<QTemporaryDir>();
}

void FilesTest::DeclaredCharset()
{
    const QString head =
        u"<head><meta http-equiv=\"Content-Type\" content=\"text/html; charset=utf-8\"></head>"_s;
    // The text's own meta tag selects the encoding for writing and reading. Without one, as in
    // b.htm, é becomes the single byte E9.
    GlobalModule::WriteFileInDeclaredCharset(Path(u"a.htm"_s), head + u"\u4e2d\u00e9"_s);
    QVERIFY(Read(u"a.htm"_s).endsWith("\xE4\xB8\xAD\xC3\xA9"));
    QCOMPARE(GlobalModule::ReadFileInDeclaredCharset(Path(u"a.htm"_s)), head + u"\u4e2d\u00e9"_s);
    GlobalModule::WriteFileInDeclaredCharset(Path(u"b.htm"_s), u"\u00e9"_s);
    QCOMPARE(Read(u"b.htm"_s), "\xE9");
    QCOMPARE(GlobalModule::ReadFileInDeclaredCharset(Path(u"missing"_s)), QString());
}

void FilesTest::Expanding_data()
{
    QTest::addColumn<QByteArray>("packed");
    QTest::addColumn<QByteArray>("expected"); // null: a failure
    const QByteArray head = QByteArray::fromHex("535A444488F027334100");
    const auto packed = [&head](const char *rest) { return head + QByteArray::fromHex(rest); };
    // "ab", then 6 bytes from the ring's position 4080, where the text began.
    QTest::newRow("repeated") << packed("08000000 03 6162 F0F3") << QByteArray("abababab");
    // The clear flag bits announce copies, not plain bytes, and the shortest copy is three long.
    // Nothing has been written at position 0 yet, so three blanks come out.
    QTest::newRow("blanks before the text") << packed("03000000 00 0000") << QByteArray("   ");
    // The same data as in "repeated" yields eight bytes, but nine are promised, so it must fail
    // instead of giving a short result.
    QTest::newRow("ends early") << packed("09000000 03 6162 F0F3") << QByteArray();
    QTest::newRow("promises too much") << packed("FFFFFFFF FF 61") << QByteArray();
    QTest::newRow("head alone") << head << QByteArray();
    QTest::newRow("not packed") << QByteArray("plain") << QByteArray("plain");
}

void FilesTest::Expanding()
{
    QFETCH(QByteArray, packed);
    QFETCH(QByteArray, expected);
    Write(u"in"_s, packed);
    Write(u"out"_s, "before");
    clsUnCompress expander;
    expander.CompressedFile = Path(u"in"_s);
    expander.ExtractToFile = Path(u"out"_s);
    // A null expectation stands for failure: the output file must then still hold "before", and
    // the reported length must be 0.
    QCOMPARE(expander.LZUnCompress(), !expected.isNull());
    QCOMPARE(Read(u"out"_s), expected.isNull() ? QByteArray("before") : expected);
    QCOMPARE(expander.ExtractLength(), expected.size());
}

void FilesTest::Inflating()
{
    const QByteArray text = QByteArray("text ").repeated(1000);
    // qCompress puts four bytes with the length before the zlib data, which InflateBytes doesn't
    // expect.
    const QByteArray zlib = qCompress(text).mid(4);
    QCOMPARE(GlobalModule::InflateBytes(zlib, false), text);
    // Without the two bytes of zlib header this is raw deflate data, which the second argument
    // announces.
    QCOMPARE(GlobalModule::InflateBytes(zlib.mid(2), true), text);
    // Cuts off the four-byte checksum and the end of the data; an incomplete stream must give
    // nothing, not the part that could be read.
    QCOMPARE(GlobalModule::InflateBytes(zlib.chopped(8), false), QByteArray());
    // The text has 5000 bytes and the limit is 4999, so being one byte over is enough to refuse
    // it.
    QCOMPARE(GlobalModule::InflateBytes(zlib, false, text.size() - 1), QByteArray());
}

void FilesTest::Zipping()
{
    const auto names = [this] {
        QStringList list;
        zip_t *archive = zip_open(QFile::encodeName(Path(u"a.zip"_s)).constData(), ZIP_RDONLY, nullptr);
        for (zip_int64_t i = 0; archive && i < zip_get_num_entries(archive, 0); ++i)
            list << QString::fromUtf8(zip_get_name(archive, zip_uint64_t(i), 0));
        zip_discard(archive);
        return list.join(u' ');
    };
    Write(u"one.txt"_s, "1");
    Write(u"sub/two.txt"_s, "2");
    QVERIFY(CZip::ZipFile(Path(u"one.txt"_s), Path(u"a.zip"_s)));
    // Several sources are joined with a bar. Although one.txt is already in the archive it must
    // appear just once, and two.txt goes in without its folder.
    QVERIFY(CZip::ZipFile(Path(u"one.txt"_s) + u'|' + Path(u"sub/two.txt"_s), Path(u"a.zip"_s)));
    QCOMPARE(names(), u"one.txt two.txt"_s);
    const QByteArray before = Read(u"a.zip"_s);
    // One missing source fails the whole call, and the existing archive has to stay the same byte
    // for byte.
    QVERIFY(!CZip::ZipFile(Path(u"one.txt"_s) + u'|' + Path(u"missing"_s), Path(u"a.zip"_s)));
    QCOMPARE(Read(u"a.zip"_s), before);
}

void FilesTest::RemovingDirectories()
{
    Write(u"kept/file"_s, "x");
    Write(u"gone/sub/file"_s, "x");
    QVERIFY(QFile::link(Path(u"kept"_s), Path(u"gone/link"_s)));
    // With false the folder is emptied but kept. The link inside it must be removed as a link,
    // without following it into "kept".
    QVERIFY(GlobalModule::RemoveDirectory(Path(u"gone"_s), false));
    QVERIFY(QDir(Path(u"gone"_s)).isEmpty());
    QCOMPARE(Read(u"kept/file"_s), "x");
    QVERIFY(GlobalModule::RemoveDirectory(Path(u"gone"_s), true));
    QVERIFY(!QFile::exists(Path(u"gone"_s)));

    // Makes "kept" the current directory, so that an empty path or "." would cost it its file if
    // it were accepted. The others in the list lead to the root, "/tmp/.." by a detour.
    QDir::setCurrent(Path(u"kept"_s));
    for (const QString &refused : {QString(), u"."_s, u"/"_s, u"\\"_s, u"/tmp/.."_s})
        QVERIFY(!GlobalModule::RemoveDirectory(refused, false));
    QCOMPARE(Read(u"kept/file"_s), "x");
    // The next init deletes the temporary folder, so the process must not stay inside it.
    QDir::setCurrent(m_home.Path());
}

void FilesTest::Copying()
{
    Write(u"Source.txt"_s, "new");
    Write(u"target.txt"_s, "old");
    // Asks for "source.txt" while the file is called "Source.txt": the source is found regardless
    // of case.
    modRankora::FileCopy(Path(u"source.txt"_s), Path(u"target.txt"_s));
    QCOMPARE(Read(u"target.txt"_s), "new");
    // Clears earlier questions, so that constFirst below is the one from the missing source.
    Questions::TakeAsked();
    modRankora::FileCopy(Path(u"missing"_s), Path(u"target.txt"_s));
    QVERIFY(Questions::TakeAsked().constFirst().Text.endsWith("Source does not exist."_L1));
    GlobalModule::UnattendedRun = true;
    // The flag is global; the guard resets it even when a check below fails and returns early.
    const auto attended = qScopeGuard([] { GlobalModule::UnattendedRun = false; });
    QVERIFY_EXCEPTION_THROWN(modRankora::FileCopy(Path(u"missing"_s), Path(u"target.txt"_s)), RunTimeError);
    QCOMPARE(Read(u"target.txt"_s), "new");
    QCOMPARE(QDir(m_folder->path()).entryList(QDir::Files), (QStringList{u"Source.txt"_s, u"target.txt"_s}));
}

void FilesTest::CopyingDirectories()
{
    Write(u"site/a.htm"_s, "a");
    Write(u"site/b.txt"_s, "b");
    Write(u"site/sub/C.HTM"_s, "c");
    CFileList list;
    // The copies lie inside the folder that is copied.
    for (int i = 0; i < 2; ++i)
        list.AddFilesFromDirectory(Path(u"site/"_s), true, u"*.htm;*.h*"_s, Path(u"site/copy"_s));
    // Both patterns fit a.htm, and the second round meets the copies from the first, yet each file
    // is listed once and no copy is copied again.
    QCOMPARE(list.Count(), 2);
    QCOMPARE(list.Item(2)->Name, u"C.HTM"_s);
    QCOMPARE(list.Item(2)->NewPath, Path(u"site/copy/sub"_s));
    // Items are numbered from 1 and can also be found by their source path, regardless of case.
    QCOMPARE(list.Item(Path(u"site/A.htm"_s)), list.Item(1));
    QCOMPARE(Read(u"site/copy/sub/C.HTM"_s), "c");
    QCOMPARE(QDir(Path(u"site/copy"_s)).entryList(QDir::AllEntries | QDir::NoDotAndDotDot),
             (QStringList{u"a.htm"_s, u"sub"_s}));

    // A single name of 240 characters is still allowed by common file systems, but makes the whole
    // path long. Neither "deep" nor the folder in it exists beforehand, so both have to be
    // created.
    const QString deep = Path(u"deep/"_s + QString(240, u'd'));
    list.AddFilesFromDirectory(Path(u"site/sub"_s), false, {}, deep, {}, true);
    QCOMPARE(QDir(deep).entryList(QDir::Files).size(), 1);
}

void FilesTest::Appending()
{
    const QByteArray large(100000, 'x');
    Write(u"part"_s, large);
    GlobalModule::APPENDFILETOFILE(Path(u"part"_s), Path(u"all"_s), u"--"_s);
    // A missing part adds nothing, not even the separator. The separator goes before the part,
    // even in a new file, so the result is "--" and then twice 100000 bytes.
    GlobalModule::APPENDFILETOFILE(Path(u"missing"_s), Path(u"all"_s), u"--"_s);
    GlobalModule::APPENDFILETOFILE(Path(u"part"_s), Path(u"all"_s), {});
    QCOMPARE(Read(u"all"_s), "--" + large + large);
}

QTEST_GUILESS_MAIN(FilesTest)
#include "FilesTest.moc"
