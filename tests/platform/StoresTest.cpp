#include "platform/CCollectionEx.h"
#include "platform/DateValue.h"
#include "platform/KeyedDataFile.h"
#include "platform/Localisation.h"
#include "platform/ResourceLib.h"
#include "platform/RunTimeError.h"
#include "platform/TextCipher.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QTest>

using namespace Qt::StringLiterals;

class StoresTest : public QObject {
    Q_OBJECT
private slots:
    void FileLayout();
    void ValuesKeepTheirKind_data();
    void ValuesKeepTheirKind();
    void LargeFile();
    void UnreadableFiles_data();
    void UnreadableFiles();
    void FailedSaveKeepsTheOldFile();
    void SharedFile_data();
    void SharedFile();
    void Cipher();
    void CodePages_data();
    void CodePages();
    void EveryAnsiByteSurvives();
    void StoredTexts_data();
    void StoredTexts();
    void PageCharsets_data();
    void PageCharsets();
    void LanguageModules();
    void CollectionOrder();
    void CollectionErrors();

private:
    QString Write(const QByteArray &bytes) const
    {
        const QString path = m_home.File(u"written.cfg"_s);
        WriteAll(path, bytes);
        return path;
    }

    TestHome m_home;
};

void StoresTest::FileLayout()
{
    KeyedDataFile file;
    file.SetValue(u"URL"_s, u"a.b"_s);
    file.Save(m_home.File(u"layout.mis"_s));
    QCOMPARE(ReadAll(m_home.File(u"layout.mis"_s)).toHex(' '), "01 00 03 00 55 52 4c 08 00 03 00 61 2e 62");
}

void StoresTest::ValuesKeepTheirKind_data()
{
    QTest::addColumn<QVariant>("value");
    QTest::addColumn<QString>("text");
    QTest::newRow("16 bits") << QVariant::fromValue(qint16(-5)) << "-5";
    QTest::newRow("32 bits") << QVariant(100000) << "100000";
    QTest::newRow("Boolean") << QVariant(true) << "True";
    QTest::newRow("text") << QVariant(u"x é"_s) << u"x é"_s;
    QTest::newRow("text beyond ANSI") << QVariant(u"x\r\n日\r\n%EF%BB%BF"_s) << u"x\r\n日\r\n%EF%BB%BF"_s;
    QTest::newRow("long text") << QVariant(QString(70000, u'x')) << QString(70000, u'x');
    QTest::newRow("date") << QVariant::fromValue(DateValue{46382.5}) << "2026-12-26 12:00:00";
    QTest::newRow("fraction") << QVariant(0.25) << "0.25";
    QTest::newRow("nothing") << QVariant() << "";
}

void StoresTest::ValuesKeepTheirKind()
{
    QFETCH(QVariant, value);
    for (const QString &phrase : {QString(), u"phrase"_s}) {
        const QString path = m_home.File(u"kinds.mis"_s);
        KeyedDataFile file;
        file.SetValue(u"Schlüssel日"_s, value);
        file.Save(path, phrase);
        KeyedDataFile read;
        QVERIFY(read.Load(path, phrase));
        QCOMPARE(read.GetValue(u"SCHLÜSSEL日"_s, u"missing"_s), value);
        QCOMPARE(read.GetValue(u"SCHLÜSSEL日"_s).metaType(), value.metaType());
        QTEST(read.GetText(u"schlüssel日"_s), "text");
        QVERIFY(!read.Changed());
        read.SetValue(u"new"_s, 1, true);
        QVERIFY(read.Load(path, phrase));
        QCOMPARE(read.Keys(), (QStringList{u"new"_s, u"Schlüssel日"_s}));
        QVERIFY(!read.Load(path, phrase + u"x"_s));
        QVERIFY(read.IsEmpty());
    }
}

void StoresTest::LargeFile()
{
    KeyedDataFile file;
    for (int i = 0; i < 40000; ++i)
        file.SetValue(QString::number(i), i);
    file.Save(m_home.File(u"large.cfg"_s));
    KeyedDataFile read;
    QVERIFY(read.Load(m_home.File(u"large.cfg"_s)));
    QCOMPARE(read.Count(), 40000);
    QCOMPARE(read.GetValue(u"39999"_s), QVariant(39999));
}

void StoresTest::UnreadableFiles_data()
{
    QTest::addColumn<QByteArray>("hex");
    QTest::newRow("empty") << QByteArray();
    QTest::newRow("too many records") << QByteArray("0200 0100 41 0000");
    QTest::newRow("huge count") << QByteArray("ffff ffffff7f 0100 41 0000");
    QTest::newRow("negative count") << QByteArray("feff");
    QTest::newRow("text too long") << QByteArray("0100 0100 41 0800 0900 41");
    QTest::newRow("unknown kind") << QByteArray("0100 0100 41 0900 00000000");
    QTest::newRow("web page") << QByteArray("<html>not found</html>").toHex();
}

void StoresTest::UnreadableFiles()
{
    QFETCH(QByteArray, hex);
    KeyedDataFile file;
    file.SetValue(u"old"_s, 1);
    QVERIFY(!file.Load(Write(QByteArray::fromHex(hex))));
    QVERIFY(file.IsEmpty());
}

void StoresTest::FailedSaveKeepsTheOldFile()
{
    KeyedDataFile file;
    file.SetValue(u"a"_s, 1);
    QVERIFY_EXCEPTION_THROWN(file.Save(m_home.File(u"no/such/folder.mis"_s)), RunTimeError);
    QVERIFY(file.Changed());
}

void StoresTest::SharedFile_data()
{
    QTest::addColumn<QString>("passPhrase");
    QTest::newRow("open") << QString();
    QTest::newRow("protected") << u"phrase"_s;
}

void StoresTest::SharedFile()
{
    QFETCH(QString, passPhrase);
    const QString path = m_home.File(u"shared.cfg"_s);
    KeyedDataFile first;
    for (const QString &key : {u"kept"_s, u"changed"_s, u"deleted"_s, u"number"_s})
        first.SetValue(key, 1);
    first.Save(path, passPhrase);

    KeyedDataFile second;
    QVERIFY(second.Load(path, passPhrase));
    first.SetValue(u"CHANGED"_s, 2);
    first.DeleteValue(u"deleted"_s);
    first.SetValue(u"number"_s, 2, true);
    second.SetValue(u"new"_s, 3);
    second.Change([&] {
        QCOMPARE(second.GetValue(u"number"_s), QVariant(2));
        second.SetValue(u"number"_s, 3, true);
    });
    first.Save();

    for (KeyedDataFile *file : {&first, &second}) {
        QCOMPARE(file->Keys(), (QStringList{u"changed"_s, u"kept"_s, u"new"_s, u"number"_s}));
        QCOMPARE(file->GetValue(u"changed"_s), QVariant(2));
        QCOMPARE(file->GetValue(u"number"_s), QVariant(3));
        QVERIFY(!file->Changed());
        QVERIFY(file->Load(path, passPhrase));
    }
}

void StoresTest::Cipher()
{
    const QString secret = u"pass, wörd"_s;
    const QString enciphered = TextCipher::Encrypt(secret, u"key"_s);
    QVERIFY(TextCipher::IsEnciphered(enciphered) && !enciphered.contains(u','));
    QVERIFY(TextCipher::Encrypt(secret, u"key"_s) != enciphered);
    QCOMPARE(TextCipher::Decrypt(enciphered, u"key"_s), secret);
    QCOMPARE(TextCipher::Decrypt(enciphered, u"other"_s), QString());
    QCOMPARE(TextCipher::Decrypt(enciphered.left(30) + u'A' + enciphered.mid(31), u"other"_s), QString());
    QCOMPARE(TextCipher::Decrypt(u"{KV1}plain"_s, u"key"_s), u"{KV1}plain"_s);
    QCOMPARE(TextCipher::Encrypt(QString(), u"key"_s), QString());
}

void StoresTest::CodePages_data()
{
    QTest::addColumn<QString>("charset");
    QTest::addColumn<QString>("text");
    QTest::addColumn<QByteArray>("hex");
    QTest::addColumn<QString>("read");
    QTest::newRow("ANSI") << "windows-1252" << u"€é日𝄞."_s << QByteArray("80e93f3f2e") << u"€é??."_s;
    QTest::newRow("Latin-1 as browsers read it") << "ISO-8859-1" << u"€"_s << QByteArray("80") << u"€"_s;
    QTest::newRow("UTF-8") << "utf-8" << u"é"_s << QByteArray("c3a9") << u"é"_s;
    QTest::newRow("Shift-JIS") << "Shift_JIS" << u"日é𝄞本"_s << QByteArray("93fa3f3f967b") << u"日??本"_s;
    QTest::newRow("Cyrillic") << "koi8-r" << u"Ы"_s << QByteArray("f9") << u"Ы"_s;
}

void StoresTest::CodePages()
{
    QFETCH(QString, charset);
    QFETCH(QString, text);
    QFETCH(QByteArray, hex);
    const int page = Localisation::SetCharset(charset);
    QCOMPARE(Localisation::TextToBytes(text, page).toHex(), hex);
    QTEST(Localisation::BytesToText(QByteArray::fromHex(hex), page), "read");
    QCOMPARE(Localisation::CharsetForCodePage(page), charset.toLower());
}

void StoresTest::EveryAnsiByteSurvives()
{
    QByteArray bytes;
    for (int byte = 0; byte < 256; ++byte)
        bytes += char(byte);
    const QString text = Localisation::BytesToText(bytes);
    QVERIFY(Localisation::FitsAnsi(text));
    QCOMPARE(Localisation::TextToBytes(text), bytes);
}

void StoresTest::StoredTexts_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<QString>("stored");
    QTest::newRow("plain") << u"é 100%"_s << u"é 100%"_s;
    QTest::newRow("other script") << u"日 a"_s << "%EF%BB%BF%E6%97%A5%20a";
    QTest::newRow("second line") << u"é\r\n日"_s << u"é\r\n%EF%BB%BF%E6%97%A5"_s;
    QTest::newRow("holds the mark") << "a%EF%BB%BF"
                                    << "%EF%BB%BFa%25EF%25BB%25BF";
    QTest::newRow("byte-order mark") << QString(QChar(0xFEFF)) << "%EF%BB%BF%EF%BB%BF";
}

void StoresTest::StoredTexts()
{
    QFETCH(QString, text);
    QFETCH(QString, stored);
    QCOMPARE(Localisation::EncodeStoredText(text), stored);
    QCOMPARE(Localisation::DecodeStoredText(stored), text);
    QCOMPARE(Localisation::DecodeStoredText(u"a%EF%BB%BFb"_s), QString());
}

void StoresTest::PageCharsets_data()
{
    QTest::addColumn<QString>("page");
    QTest::addColumn<QString>("charset");
    QTest::addColumn<QString>("marked");
    QTest::newRow("http-equiv") << "<head><meta name=x><META content='text/html; charset=koi8-r'>"
                                << "koi8-r"
                                << "<head><meta name=x><META content='text/html; charset=utf-8'>";
    QTest::newRow("short") << "<meta charset = \"koi8-r\"/>"
                           << "koi8-r"
                           << "<meta charset = \"utf-8\"/>";
    QTest::newRow("elsewhere")
        << "<HEAD lang=x><meta name=x><script charset=koi8-r>"
        << ""
        << "<HEAD lang=x><META HTTP-EQUIV=\"Content-Type\" CONTENT=\"text/html; charset=utf-8\">"
           "<meta name=x><script charset=koi8-r>";
    QTest::newRow("never closed") << "<meta name=x <meta charset=koi8-r"
                                  << "koi8-r"
                                  << "<meta name=x <meta charset=utf-8";
    QTest::newRow("no head")
        << "<header>"
        << ""
        << "<META HTTP-EQUIV=\"Content-Type\" CONTENT=\"text/html; charset=utf-8\"><header>";
}

void StoresTest::PageCharsets()
{
    QFETCH(QString, page);
    QTEST(Localisation::PageCharset(page), "charset");
    Localisation::MarkPageCharset(page, u"utf-8"_s);
    QTEST(page, "marked");
    QCOMPARE(
        Localisation::CharsetFromHeaders(u"X: charset=a\r\ncontent-type: text/html; charset=\"utf-8\"\r\n"_s),
        u"utf-8"_s);
}

void StoresTest::LanguageModules()
{
    LanguageModule module;
    QVERIFY(module.LoadResourceDll(u"Test1031.dll"_s, QCoreApplication::applicationDirPath()));
    QVERIFY(!module.LoadResourceDll(u"missing.dll"_s));
    QCOMPARE(module.Lcid(), 1031);
    QCOMPARE(module.GetText(3302, u"OK"_s), u"Übernehmen"_s);
    QCOMPARE(module.GetText(1, u"default"_s), u"default"_s);
    QCOMPARE(module.GetResourceText(7, u"HTML"_s).trimmed(), u"<p>ü</p>"_s);
    QVERIFY(module.GetResourceData(8, u"HTML"_s).isEmpty());
}

void StoresTest::CollectionOrder()
{
    CCollectionEx<int> items;
    for (const QString &key : {u"cherry"_s, u"Banana"_s, u"apple"_s, u"Zed"_s})
        items.Add(items.Count() + 1, key);
    QCOMPARE(items.KeysSorted(), (QStringList{u"apple"_s, u"Banana"_s, u"cherry"_s, u"Zed"_s}));
    items.Add(9, u"first"_s, 1);
    items.Add(8, u"third"_s, 0, 2);
    items.Remove(u"BANANA"_s);
    items.SetItem(u"Cherry"_s, 7);
    QCOMPARE(items.Keys(), (QStringList{u"first"_s, u"third"_s, u"apple"_s, u"Zed"_s, u"Cherry"_s}));
    QCOMPARE(items.Items(), (QList<int>{9, 8, 3, 4, 7}));
    for (int i = 1; i <= items.Count(); ++i)
        QCOMPARE(items.Item(items.Keys().at(i - 1)), items.Item(i));

    const int additions = 7;
    items.RemoveAll();
    items.Add(1);
    QCOMPARE(items.Keys().first(), QString::fromUtf16(u"\0\r\n\0", 4) + QString::number(additions));
}

void StoresTest::CollectionErrors()
{
    CCollectionEx<int> items;
    items.Add(1, u"Key"_s);
    QVERIFY_EXCEPTION_THROWN(items.Add(2, u"KEY"_s), RunTimeError);
    QVERIFY_EXCEPTION_THROWN(items.Add(2, u"b"_s, 1, 1), RunTimeError);
    QVERIFY_EXCEPTION_THROWN(items.Item(u"x"_s), RunTimeError);
    QVERIFY_EXCEPTION_THROWN(items.Remove(2), RunTimeError);
    QCOMPARE(items.Items(), QList<int>{1});

    CCollectionEx<int> exact;
    exact.SetCaseSensitiveKeys(true);
    exact.Add(1, u"Key"_s);
    exact.Add(2, u"KEY"_s);
    QVERIFY(!exact.Exists(u"key"_s));
    QCOMPARE(exact.Item(u"KEY"_s), 2);
}

QTEST_GUILESS_MAIN(StoresTest)
#include "StoresTest.moc"
