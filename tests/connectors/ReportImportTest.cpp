/*
 * Imports keywords from a report server, played by a local web server, through the import dialog
 * and its connection editor. Serve answers as that server would: it deciphers user and password,
 * then returns the profiles or a table of keywords. InImport and InEditor each run one step inside
 * a modal dialog and hand back its result. Connections are kept in the settings file, which init
 * deletes before each test, and cleanup fails on messages that a test has not fetched with Told().
 */
#include "connectors/ReportServer.h"
#include "connectors/windows/Connectors.h"
#include "connectors/windows/frmLRCImport.h"
#include "connectors/windows/frmLRCKeyword.h"
#include "keywords/windows/KeywordBasket.h"
#include "platform/SettingsFile.h"
#include "platform/TextCipher.h"
#include "settings/ServiceSettings.h"
#include "support/Asked.h"
#include "support/Controls.h"
#include "support/TestHome.h"
#include "support/User.h"
#include "support/WebServer.h"
#include "support/WholeFiles.h"

#include <QComboBox>
#include <QElapsedTimer>

using namespace Qt::StringLiterals;
using namespace ReportConnections;

namespace {
const auto Export = u"/lrc/bin/LRCExport"_s;
// Both sides need the same phrase: init stores it for the program, and Deciphered uses it for the
// server.
const auto Phrase = u"shared with the server"_s;

// Wraps the rows in the elements in which the import looks for keywords, so that a test need only
// write the rows.
QByteArray Table(const QByteArray &rows)
{
    return "<R><Report><Chapter><Contents><Table>" + rows + "</Table></Contents></Chapter></Report></R>";
}

// The values come in the Base64 form for addresses, which has "-" and "_" in place of "+" and "/".
// Decoding with the usual alphabet would spoil them.
QByteArray Deciphered(const QString &value)
{
    return TextCipher::DecryptBytes(QByteArray::fromBase64(value.toLatin1(), QByteArray::Base64UrlEncoding),
                                    Phrase);
}

/// Knows one user; a profile's only keyword is its id.
WebAnswer Serve(const WebRequest &request)
{
    // A refusal is an XML document as well, not an error status, so the program has to find the
    // Error element to notice it.
    if (Deciphered(request.Query(u"username"_s)) != "annabel"
        || Deciphered(request.Query(u"password"_s)) != "sesame")
        return "<R><Error><Description>User &amp; password unknown</Description></Error></R>";
    // Without controlData the request is for a report. The id is escaped because "c++ & c#" would
    // otherwise break the XML.
    if (request.Query(u"controlData"_s).isEmpty())
        return Table("<Row><Data>" + request.Query(u"profile"_s).toHtmlEscaped().toUtf8() + "</Data></Row>");
    // The comment and the element Other stand in the way on purpose. Both profiles are called
    // "Shop", so only their keys tell them apart.
    return "<!-- <a> --><R><Config><ProfileList><Other/>"
           "<Profile><Key>tea</Key><Description>Shop</Description></Profile>"
           "<Profile><Key>c++ &amp; "
           "c#</Key><Description>Shop</Description></Profile></ProfileList></Config></R>";
}

void Fill(QWidget *dialog, const QList<std::pair<QString, QString>> &texts)
{
    for (const auto &[box, text] : texts)
        Find<QLineEdit>(*dialog, box)->setText(text);
}

User::Step Pressing(const QString &button)
{
    return [button](QWidget *dialog) { Press(*dialog, button); };
}

/// Closes the dialog when it is still open afterwards.
User::Step ThenClose(const User::Step &work)
{
    // A modal dialog left open would keep InImport or InEditor from returning. The step is copied
    // into the lambda, because it runs after this function has ended.
    return [work](QWidget *dialog) {
        work(dialog);
        if (dialog->isVisible())
            dialog->close();
    };
}
} // namespace

class ReportImportTest : public QObject {
    Q_OBJECT

    const TestHome m_home;
    WebServer m_server;

    // Name and profile are the same, and Serve returns the profile as the keyword. The imported
    // text therefore tells which connection was used.
    ReportConnection Connection(const QString &name) const
    {
        return {.Name = name,
                .Server = u"127.0.0.1"_s,
                .Port = QString::number(m_server.Port()),
                .User = u"annabel"_s,
                .Pass = u"sesame"_s,
                .Profile = name,
                .ProfileName = name,
                .Report = u"topsearchkeywords"_s,
                .ReportName = u" search keywords"_s};
    }

    static QString InImport(const User::Step &work)
    {
        // Must stand before the call below, which returns only when the dialog has closed.
        const User user({ThenClose(work)});
        return frmLRCImport::GetKeywords(nullptr);
    }

    // Returns the edited connection, or nothing if the editor was closed without being finished.
    static std::optional<ReportConnection> InEditor(const std::optional<ReportConnection> &connection,
                                                    const User::Step &work)
    {
        const User user({ThenClose(work)});
        return frmLRCKeyword::Edit(nullptr, connection);
    }

private slots:
    void init()
    {
        QFile::remove(AppInfo::SettingsFile());
        Questions::SetPresenter({});
        LoglumenAccess{{}, Phrase}.Store();
        // Set for each test, since Replies and others put their own answer in its place.
        m_server.Answer(Export, Serve);
        m_server.ForgetRequests();
    }

    void cleanup() { QCOMPARE(Told(), QStringList()); }

    // Begins without a saved connection, where the import opens the editor by itself. Two mistakes
    // are made in the editor before the connection is completed and its keywords reach the basket.
    void FirstImport()
    {
        const auto makeConnection = [this](QWidget *editor) {
            Press(*editor, u"OptionService(1)"_s);
            Fill(editor,
                 {{u"TextServer"_s, u"127.0.0.1"_s},
                  {u"TextPort"_s, QString::number(m_server.Port())},
                  {u"TextUser"_s, u"annabel"_s},
                  {u"TextName"_s, u"Mine"_s}});
            // The password is still missing, so the server refuses; this gives told[1].
            Press(*editor, u"Connect"_s);
            // Without an answer from the server there is no profile to choose, which gives told[2]
            // and leaves the editor open for the correction.
            Press(*editor, u"Finish"_s);
            Fill(editor, {{u"TextPassword"_s, u"sesame"_s}});
            Press(*editor, u"Connect"_s);
            // The second profile is the one with the key "c++ & c#", which later comes back as the
            // keyword.
            Find<QComboBox>(*editor, u"ComboProfiles"_s)->setCurrentIndex(1);
            Press(*editor, u"Finish"_s);
        };
        Connectors::SignUp();
        KeywordBasket basket;
        basket.show();
        Press(basket, u"optImportMethod(2)"_s);
        Questions::AnswerBeforehand({Yes});
        // The user waits for the editor, which opens by itself.
        std::optional<User> user;
        InDialog<frmLRCImport>([&](QDialog &) {
            // Delayed until the event loop runs again, when the editor lies on top. A user created
            // at once would spend the first step on the import dialog.
            QTimer::singleShot(0, this, [&] {
                user.emplace(
                    QList<User::Step>{makeConnection, Pressing(u"cmdImport"_s), Pressing(u"cmdOK"_s)});
            });
        });
        Press(basket, u"cmdImportKeywords"_s);

        QCOMPARE(basket.Keywords(), u"c++ & c#"_s);
        const QStringList told = Told();
        QCOMPARE(told.size(), 3);
        QVERIFY(told[1].endsWith(u"Error Message From Server: \r\nUser & password unknown"));
        QCOMPARE(told[2], u"You must select a Profile"_s);
        // The enciphered user and password are cut out by their pattern, so that the rest can be
        // compared literally. The macro reads "%start=day-30;duration=day+30%" once decoded.
        QCOMPARE(QString::fromLatin1(m_server.Requests().last().Target)
                     .remove(QRegularExpression(uR"((?<=username=|password=)[\w-]+)"_s)),
                 Export
                     + u"?profile=c%2B%2B%20%26%20c%23&report=topsearchkeyphrases&dateRangeType=macro&"
                       "dateRangeMacro=%25start%3dday%2d30%3bduration%3dday%2b30%25&username=&password=&"
                       "accountAlias=&uncompressed=1&template=_internal_rkx.lct&source=rankora"_s);
        const QByteArray settings = ReadAll(AppInfo::SettingsFile());
        // Base64 alone would hide nothing, so that form of each secret is searched for as well.
        for (const QByteArray &secret : {QByteArray("annabel"), QByteArray("sesame"), Phrase.toUtf8()})
            QVERIFY(!settings.contains(secret) && !settings.contains(secret.toBase64()));
    }

    void RemovalKeepsTheOthers()
    {
        // Stands for a saved entry that cannot be deciphered here. It has to be kept as it is, not
        // dropped when the list is written again.
        const ReportConnection foreign{.Unreadable = TextCipher::Encrypt(u",,,,,,,,,,,"_s, u"other keys"_s)};
        SaveServerList({Connection(u"a"_s), Connection(u"b"_s), Connection(u"c"_s), foreign});
        // Every call opens a new dialog, which has to read the list from the settings again. This
        // shows what was saved, not what a window remembers.
        const auto pressFor = [](int index, const QString &button) {
            return InImport([&](QWidget *dialog) {
                Find<QComboBox>(*dialog, u"ComboServers"_s)->setCurrentIndex(index);
                Press(*dialog, button);
            });
        };
        Questions::AnswerBeforehand({Yes});
        pressFor(1, u"ServerRemove"_s);
        QVERIFY(Told().join(u'|').contains(u"'b'"));
        QCOMPARE(pressFor(0, u"cmdImport"_s), u"a\r\n"_s);
        // With "b" gone, "c" has moved up from index 2 to index 1.
        QCOMPARE(pressFor(1, u"cmdImport"_s), u"c\r\n"_s);
        QCOMPARE(pressFor(2, u"cmdImport"_s), QString());
        QCOMPARE(Told(), {TextCipher::UnreadablePasswordText()});
        // Entries are counted from 1: a, c and the unreadable one, whose text is unchanged. The
        // former fourth place must be empty, or the last entry would appear twice.
        QCOMPARE(SettingsFile::Read(u"LLServerShortcut", u"Server_3"), foreign.Unreadable);
        QCOMPARE(SettingsFile::Read(u"LLServerShortcut", u"Server_4"), QString());
    }

    // The column "toldEnd" is the end of the expected message; empty means that there must be no
    // message at all.
    void Replies_data()
    {
        QTest::addColumn<WebAnswer>("answer");
        QTest::addColumn<QString>("keywords");
        QTest::addColumn<QString>("toldEnd");
        const auto xml = [](const QByteArray &body) { return WebAnswer(body, "text/xml"); };
        // Entities are resolved, while the entry "TrimmedEntry", the Sum and the row inside the
        // comment yield no keywords.
        QTest::newRow("rows") << xml(
            Table("<Row><Data>red &amp; blue</Data><Data>TrimmedEntry</Data><Sum>7</Sum>"
                  "</Row><!-- <Row><Data>no</Data></Row> --><Row><Data>l&apos;été</Data></Row>"))
                              << "red & blue\r\nl'été\r\n"
                              << "";
        // The three bytes give the expected word only if the charset named in the XML declaration
        // is followed.
        QTest::newRow("declared charset") << xml("<?xml version='1.0' encoding='windows-1251'?>"
                                                 + Table("<Row><Data>\xf7\xe0\xe9</Data></Row>"))
                                          << "чай\r\n"
                                          << "";
        QTest::newRow("no rows") << xml(Table({})) << ""
                                 << "This report contains no keywords";
        QTest::newRow("no XML") << xml("Hello") << ""
                                << "Error Message From Loglumen Server: ...";
        QTest::newRow("a network's sign-in page")
            << WebAnswer("<!DOCTYPE html>\n<html><form>Room</form></html>") << ""
            << "did not come from the Loglumen server. Does your network want you to log in?";
        QTest::newRow("failing") << WebAnswer::OfStatus(500, {}, "Oops") << ""
                                 << "try again later.\r\n\r\n127.0.0.1 answers with status 500.";
        // A row has 27 bytes, so over 30 whole rows fit into the 1000 that arrive. Still none of
        // them may be imported from a report that broke off.
        WebAnswer cut = xml(Table(QByteArray("<Row><Data>tea</Data></Row>").repeated(100)));
        cut.CutAfter = 1000;
        QTest::newRow("cut") << cut << ""
                             << "broke off.";
    }

    void Replies()
    {
        QFETCH(WebAnswer, answer);
        QFETCH(QString, toldEnd);
        m_server.Answer(Export, answer);
        SaveServerList({Connection(u"a"_s)});
        QTEST(InImport(Pressing(u"cmdImport"_s)), "keywords");
        const QString told = Told().join(u'|');
        // Every text ends with an empty one, so the rows without a message need a check of their
        // own.
        QVERIFY2(toldEnd.isEmpty() ? told.isEmpty() : told.endsWith(toldEnd), qPrintable(told));
    }

    // The message shows the first 100 of the 150 characters followed by dots, while the file
    // llimport.err receives them all. Here the Error lies inside the Report, not directly under
    // the root as in Serve.
    void LongErrorIsKeptWhole()
    {
        const QByteArray error(150, 'x');
        m_server.Answer(Export,
                        "<R><Report><Error><Description>" + error + "</Description></Error></Report></R>");
        QVERIFY(!ReportServer::FetchKeywords(Connection(u"a"_s), {}, [] { return false; }));
        QVERIFY(Told().join(u'|').endsWith(u": "_s + QString(100, u'x') + u"..."_s));
        QVERIFY(ReadAll(m_home.File(u"llimport.err"_s)).contains(error));
    }

    void CancelWhileWaiting()
    {
        WebAnswer late("<R/>");
        late.DelayMs = 60'000;
        m_server.Answer(Export, late);
        QElapsedTimer time;
        time.start();
        SaveServerList({Connection(u"a"_s)});
        QCOMPARE(InImport([](QWidget *dialog) {
                     // Queued before the import is started, because the next press does not return
                     // while the answer is awaited. The timer then fires during that wait.
                     QTimer::singleShot(0, dialog, [dialog] { Press(*dialog, u"Cancel"_s); });
                     Press(*dialog, u"cmdImport"_s);
                 }),
                 QString());
        QVERIFY(time.elapsed() < 10'000);
        QCOMPARE(Told(), QStringList());
    }

    void OwnReportId()
    {
        // The saved name has a blank in front and small letters; finishing the editor replaces it
        // by the editor's own name for this report.
        QCOMPARE(InEditor(Connection(u"a"_s), Pressing(u"Finish"_s)).value().ReportName,
                 u"Search Keywords"_s);
        // Types the beginning of "Search Keywords" and confirms with Return. The text must be kept
        // as an id of its own and not be completed to the known name.
        const auto typed = InEditor(Connection(u"a"_s), [](QWidget *editor) {
            QLineEdit *report = Find<QComboBox>(*editor, u"ComboReport"_s)->lineEdit();
            report->selectAll();
            QTest::keyClicks(report, u"search k"_s);
            QTest::keyClick(report, Qt::Key_Return);
        });
        QCOMPARE(typed.value().Report, u"search k"_s);
        // Opening and finishing the editor once more must not change such a connection in any
        // field.
        QCOMPARE(InEditor(typed, Pressing(u"Finish"_s)), typed);
        QVERIFY(ReportServer::FetchKeywords(*typed, {}, [] { return false; }));
        // A report with an id of its own is requested without the template that FirstImport finds
        // in its address.
        QVERIFY(!m_server.Requests().last().Target.contains("template="));
    }

    // With an account set, the server comes from the stored access data, not from the connection.
    // While init leaves that server empty, Connect only tells the user so and sends nothing.
    void HostedServiceNeedsItsServer()
    {
        ReportConnection hosted = Connection(u"a"_s);
        hosted.Account = u"shop"_s;
        QVERIFY(!InEditor(hosted, Pressing(u"Connect"_s)));
        QVERIFY(Told().join(u'|').startsWith(u"First enter the server"));
        QVERIFY(m_server.Requests().isEmpty());

        LoglumenAccess{u"reports.test"_s, Phrase}.Store();
        // Server and port are replaced by "reports.test" and 80, while account and password stay
        // as they were.
        const ReportConnection saved = InEditor(hosted, Pressing(u"Finish"_s)).value();
        QCOMPARE(QStringList({saved.Account, saved.Server, saved.Port, saved.Pass}).join(u' '),
                 u"shop reports.test 80 sesame"_s);
    }
};

WINDOW_TEST_MAIN(ReportImportTest)
#include "ReportImportTest.moc"
