#include "controls/TextBox.h"
#include "ftp/windows/ResultsTextbox.h"
#include "ftp/windows/frmFTPDirectories.h"
#include "platform/Questions.h"
#include "support/Controls.h"
#include "support/FtpServer.h"
#include "support/TestHome.h"

#include <QElapsedTimer>
#include <QLabel>
#include <QListWidget>

using namespace Qt::StringLiterals;

/// The folder picker as the upload window uses it, against a real server.
class PickerTest : public QObject {
    Q_OBJECT

private:
    /// Opens the picker and lets the steps work on it as soon as it is ready.
    static QString Pick(const FtpServer &server, const QString &folder,
                        const std::function<void(frmFTPDirectories &)> &steps,
                        const QString &password = u"secret word"_s)
    {
        const auto client = std::make_shared<CFtpClient>();
        client->HOST = u"127.0.0.1"_s;
        client->Port = server.Port();
        client->LogonName = u"user"_s;
        client->LogonPassword = password;
        frmFTPDirectories picker;
        picker.SetFtpClient(client);
        picker.SelectedDirectory = folder;
        QTimer::singleShot(0, &picker, [&] { steps(picker); });
        picker.exec();
        return picker.SelectedDirectory;
    }

    static QListWidget *ListOf(const frmFTPDirectories &picker)
    {
        return Find<QListWidget>(picker, u"lstDirectories"_s);
    }

    static QStringList Entries(const frmFTPDirectories &picker)
    {
        QStringList entries;
        for (int row = 0; row < ListOf(picker)->count(); ++row)
            entries += ListOf(picker)->item(row)->text();
        return entries;
    }

    static void Choose(const frmFTPDirectories &picker, const QStringList &entries)
    {
        QListWidget *list = ListOf(picker);
        list->clearSelection();
        for (const QString &entry : entries) {
            QListWidgetItem *item = list->findItems(entry, Qt::MatchExactly).value(0);
            QVERIFY2(item, qPrintable(entry));
            list->setCurrentItem(item, QItemSelectionModel::Select);
        }
    }

    static void Open(const frmFTPDirectories &picker, const QString &entry)
    {
        Choose(picker, {entry});
        const QRect place = ListOf(picker)->visualItemRect(ListOf(picker)->currentItem());
        QTest::mouseClick(ListOf(picker)->viewport(), Qt::LeftButton, {}, place.center());
        QTest::mouseDClick(ListOf(picker)->viewport(), Qt::LeftButton, {}, place.center());
    }

private slots:
    void cleanup() { QCOMPARE(Questions::TakeAsked().size(), 0); }

    void BrowseAndClean()
    {
        const FtpServer server;
        for (const char *name : {"www/a.htm", "www/b.htm", "www/old/c.htm", "www/keep/d.htm"})
            server.Add(QLatin1StringView(name));
        const QString chosen = Pick(server, u"www"_s, [&](frmFTPDirectories &picker) {
            QTRY_COMPARE(ListOf(picker)->count(), 6);
            QCOMPARE(Find<QLabel>(picker, u"lblInstructions"_s)->text(), u"/www"_s);

            // A full folder is refused; the pass stops there.
            Choose(picker, {u"a.htm"_s, u"[old]"_s});
            Questions::AnswerBeforehand({1, 1});
            QTest::keyClick(ListOf(picker), Qt::Key_Delete);
            auto asked = Questions::TakeAsked();
            QCOMPARE(asked.value(0).Text, u"Delete one file and one directory from this site?"_s);
            QVERIFY(asked.value(1).Text.contains(u"the old directory"_s));
            QVERIFY(server.Content(u"www/a.htm"_s).isNull());
            QVERIFY(!Entries(picker).contains(u"a.htm"_s));

            Open(picker, u"[old]"_s);
            QTRY_COMPARE(Entries(picker), QStringList({u"[.]"_s, u"[..]"_s, u"c.htm"_s}));
            QTest::keyClick(ListOf(picker), Qt::Key_A, Qt::ControlModifier);
            Questions::AnswerBeforehand({2});
            QTest::keyClick(ListOf(picker), Qt::Key_Delete);
            QVERIFY(!server.Content(u"www/old/c.htm"_s).isNull()); // "No"
            Questions::AnswerBeforehand({1});
            QTest::keyClick(ListOf(picker), Qt::Key_Delete);
            QVERIFY(server.Content(u"www/old/c.htm"_s).isNull());

            Choose(picker, {u"[..]"_s});
            QTest::keyClick(ListOf(picker), Qt::Key_Right);
            QTRY_VERIFY(Entries(picker).contains(u"[old]"_s));
            Choose(picker, {u"[..]"_s, u"[old]"_s});
            Questions::AnswerBeforehand({1, 1});
            QTest::keyClick(ListOf(picker), Qt::Key_Delete);
            QCOMPARE(Questions::TakeAsked().last().Title, u"Not Allowed"_s);
            QVERIFY(!QFile::exists(server.File(u"www/old"_s)));
            QCOMPARE(Entries(picker).size(), 4);

            Choose(picker, {u"[keep]"_s});
            QTest::keyClick(ListOf(picker), Qt::Key_Return);
        });
        QCOMPARE(chosen, u"/www/keep"_s);

        const auto client = std::make_shared<CFtpClient>();
        client->HOST = u"127.0.0.1"_s;
        client->Port = server.Port();
        client->LogonName = u"user"_s;
        client->LogonPassword = u"secret word"_s;
        QVERIFY(client->UploadFiles({server.File(u"www/b.htm"_s)}, chosen, false));
        QCOMPARE(server.Content(u"www/keep/b.htm"_s), "x");
    }

    void FailedOpening()
    {
        const FtpServer server;
        server.Add(u"www/a.htm"_s);
        const auto nothing = [](frmFTPDirectories &) {};
        Questions::AnswerBeforehand({1});
        QCOMPARE(Pick(server, u"www"_s, nothing, u"wrong"_s), u"www"_s);
        QCOMPARE(Questions::TakeAsked().value(0).Title, u"Login Failed"_s);
        Questions::AnswerBeforehand({2});
        QCOMPARE(Pick(server, u"gone"_s, nothing), u"gone"_s);
        Questions::AnswerBeforehand({1});
        QCOMPARE(Pick(server, u"gone"_s,
                      [](frmFTPDirectories &picker) {
                          QTRY_VERIFY(Entries(picker).contains(u"[www]"_s));
                          QTest::keyClick(&picker, Qt::Key_Escape);
                      }),
                 QString());
        QVERIFY(Questions::TakeAsked().value(1).Text.contains(u"directory gone."_s));
    }

    /// The server never answers the log-in, or a deletion.
    void CancelAtOnce_data()
    {
        QTest::addColumn<QString>("silence");
        QTest::newRow("log-in") << "-230";
        QTest::newRow("deletion") << "-250 File removed";
    }

    void CancelAtOnce()
    {
        QFETCH(QString, silence);
        FtpServer server({silence});
        server.Add(u"a.htm"_s);
        QElapsedTimer time;
        const QString chosen = Pick(server, {}, [&](frmFTPDirectories &picker) {
            server.WhenSilent([&] {
                time.start();
                Press(picker, u"cmdCancel"_s);
            });
            if (silence == u"-230"_s)
                return;
            QTRY_VERIFY(Entries(picker).contains(u"a.htm"_s));
            Choose(picker, {u"a.htm"_s});
            Questions::AnswerBeforehand({1});
            QTest::keyClick(ListOf(picker), Qt::Key_Delete);
            QCOMPARE(Questions::TakeAsked().size(), 1);
        });
        QCOMPARE(chosen, QString());
        QVERIFY(time.isValid() && time.elapsed() < 1000);
    }

    void LogBox()
    {
        TextBox box;
        auto *log = new ResultsTextbox(&box);
        log->AddLine(u"one"_s);
        log->AddLine(u"one"_s);
        log->ShowProgress(u"10 bytes"_s);
        log->ShowProgress(u"20 bytes"_s);
        log->AddLine(u"two"_s);
        log->ShowProgress(u"30 bytes"_s);
        QCOMPARE(box.Text(), u"one\r\n20 bytes\r\ntwo\r\n30 bytes"_s);
        log->AddLine(QString(70000, u'x'));
        log->AddLine(u"last"_s);
        QCOMPARE(box.Text(), QString(64000, u'x') + u"\r\nlast"_s);
    }

private:
    const TestHome m_home;
};

WINDOW_TEST_MAIN(PickerTest)

#include "PickerTest.moc"
