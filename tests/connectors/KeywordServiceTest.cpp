/*
 * Imports keywords from a web service that a local server plays, using the same windows as a user.
 * A test sets the answers and calls Import, which opens the basket, presses the import button and
 * lets User work through the dialogs in the given order. Accounts and access data live in stores
 * that are kept both in memory and on disk, so init deletes the file and reloads them. Each test
 * has to fetch its messages with Told(), because cleanup fails on those left over.
 */
#include "connectors/windows/CWordTrackerMgr.h"
#include "connectors/windows/Connectors.h"
#include "controls/frmAbort.h"
#include "core/GlobalModule.h"
#include "keywords/windows/KeywordBasket.h"
#include "platform/AppInfo.h"
#include "platform/TextCipher.h"
#include "support/Asked.h"
#include "support/Controls.h"
#include "support/TestHome.h"
#include "support/User.h"
#include "support/WebServer.h"
#include "support/WholeFiles.h"

#include <QComboBox>
#include <QElapsedTimer>

using namespace Qt::StringLiterals;

namespace {
const auto Basket = u"/thirdparty/rankora/rpc/get_user_basket.php"_s;
const auto Projects = u"/thirdparty/rankora/rpc/get_member_projects.php"_s;
const auto Project = u"/thirdparty/rankora/rpc/get_member_basket.php"_s;
// Made of characters that have a meaning in a query, and of one outside ASCII. Sent without
// escaping, the "&" would end the value and "%41" would arrive as "A".
const auto Password = u"a&b %41+é"_s;
const auto Foreign =
    u"The answer did not come from the keyword service. Does your network want you to log in?"_s;
// Below the heading, the third field is the keyword and the fourth the engine. Only "green tea"
// and "thé" are expected from it: the milk line spells its engine differently, and a fifth field
// does no harm.
const QByteArray TeaBasket = "head\r\n1|9|green tea|altavista\r\n2|9|green tea|msn\r\n3|4|milk|AltaVista\r\n"
                             "4|2|thé|altavista|x\r\n";

void Ok(QWidget *dialog)
{
    Press(*dialog, u"cmdOK"_s);
}

// Closes the window itself, so it works for a dialog whatever its buttons are called.
void Cancel(QWidget *dialog)
{
    dialog->close();
}
} // namespace

class KeywordServiceTest : public QObject {
    Q_OBJECT

    const TestHome m_home;
    // Made anew by init, so that requests, answers and the connection count start from nothing in
    // each test.
    std::unique_ptr<WebServer> m_server;

    /// As a start after a crash: what is not on the disk is lost.
    void LoadStores()
    {
        GlobalModule::UserStore.Load(AppInfo::UserStoreFile());
        GlobalModule::ProtectedDataFile.Load(m_home.File(u"protected"_s), u"phrase"_s);
    }

    // The user has to exist before the button is pressed, because the dialogs come up during that
    // press. If a step was not reached, a text is returned that no test expects, and the
    // comparison then shows the reason.
    static QString Import(const QList<User::Step> &steps = {})
    {
        KeywordBasket basket;
        basket.show();
        const User user(steps);
        Press(basket, u"cmdImportKeywords"_s);
        return user.IsDone() ? basket.Keywords() : u"a dialog did not come"_s;
    }

private slots:
    void init()
    {
        QFile::remove(AppInfo::UserStoreFile());
        // With the file gone, loading also drops what the previous test left in memory.
        LoadStores();
        Questions::SetPresenter({});
        Connectors::SignUp();
        m_server = std::make_unique<WebServer>();
        // The names stand between two head lines and a foot line, separated by a lone "\r". The
        // password is compared after decoding, so one that was escaped wrongly gets the error
        // text.
        m_server->Answer(Projects, [](const WebRequest &request) {
            return WebAnswer(request.Query(u"password"_s) == Password ? "head\rhead\rTea\rTea & Cake\rfoot\r"
                                                                      : "Error: Invalid Password");
        });
        // Must follow the creation of the server, whose port is part of the address.
        WordTrackerAccess{u"127.0.0.1:%1"_s.arg(m_server->Port()), u"partner"_s, u"p@ss"_s}.Store();
    }

    void cleanup() { QCOMPARE(Told(), QStringList()); }

    void FreeBasket()
    {
        m_server->Answer(Basket, TeaBasket);
        QCOMPARE(Import({Ok}), u"green tea, thé"_s);
        LoadStores();
        // Only the request counts here. It is sent before the dialog appears, so cancelling does
        // not prevent it.
        Import({Cancel});

        const QList<WebRequest> requests = m_server->Requests();
        QCOMPARE(requests.size(), 2);
        const QString uid = requests[0].Query(u"uid"_s);
        QVERIFY(QRegularExpression(u"^[0-9A-F]{32}$"_s).match(uid).hasMatch());
        // The same id after LoadStores proves that the first import had written it to the disk.
        QCOMPARE(requests[1].Query(u"uid"_s), uid);
        QCOMPARE(requests[0].Header("Authorization"), "Basic " + QByteArray("partner:p@ss").toBase64());
        QVERIFY(!ReadAll(AppInfo::SettingsFile()).contains("p@ss"));
    }

    // The column "cause" is the part of the message behind the blank line; it is empty where the
    // service answered properly but had nothing to import.
    void NoKeywords_data()
    {
        QTest::addColumn<WebAnswer>("answer");
        QTest::addColumn<QString>("cause");
        const auto cutAfter = [](int bytes) {
            // Fifty copies make the answer far longer than 1000 bytes, so that the cut falls
            // inside it.
            WebAnswer answer(TeaBasket.repeated(50));
            answer.CutAfter = bytes;
            return answer;
        };
        // The last line is a well-formed row, yet an answer of just these four lines yields no
        // keyword.
        QTest::newRow("four lines") << WebAnswer("a\nb\nc\n1|9|tea|altavista") << "";
        // The body is a good basket; the status must outweigh it.
        QTest::newRow("refused") << WebAnswer::OfStatus(401, {}, TeaBasket)
                                 << "127.0.0.1 answers with status 401.";
        QTest::newRow("silent") << cutAfter(0) << "127.0.0.1 does not answer.";
        QTest::newRow("cut") << cutAfter(1000) << "The answer of 127.0.0.1 broke off.";
        // Two control bytes are enough to reject an answer whose remaining lines would be
        // readable.
        QTest::newRow("binary") << WebAnswer("\x01\x02\n" + TeaBasket) << Foreign;
    }

    void NoKeywords()
    {
        QFETCH(WebAnswer, answer);
        m_server->Answer(Basket, answer);
        QCOMPARE(Import(), QString());
        // The first part is the same for every row. Without a cause there is no second part, and
        // value(1) gives an empty text.
        const QStringList told = Told().join(u'|').split(u"\r\n\r\n"_s);
        QCOMPARE(told[0], u"No keywords were found in Wordtracker."_s);
        QTEST(told.value(1), "cause");
    }

    // Goes through a log-in with a wrong password, its correction and the choice of a project,
    // then checks that a later import needs none of this again.
    void MemberProject()
    {
        WordTrackerAccount{u"ann"_s, u"wrong"_s, true}.Store();
        // The first three lines are skipped even though one looks like a row. "short|line" has too
        // few fields and is passed over.
        m_server->Answer(Project, "1|2|head\nhead\nhead\n1|5|scones\nshort|line\n2|3|jam|x\n");
        const auto mendPassword = [](QWidget *dialog) {
            Find<QLineEdit>(*dialog, u"txtPassword"_s)->setText(Password);
            Ok(dialog);
        };
        const auto chooseProject = [](QWidget *dialog) {
            auto *projects = Find<QComboBox>(*dialog, u"cboProject"_s);
            // The last entry must be "Tea & Cake"; the request checked below would show it if the
            // foot line had been taken for a project.
            projects->setCurrentIndex(projects->count() - 1);
            Press(*dialog, u"optOvertureDatabase"_s);
            Ok(dialog);
        };
        Questions::AnswerBeforehand({1});
        QCOMPARE(Import({mendPassword, chooseProject, Ok}), u"scones, jam"_s);
        QCOMPARE(Told(), {u"Log in failed. Please check your user name and password."_s});

        LoadStores(); // the next import remembers all of it
        m_server->Answer(Project, "ERROR: none\nb\nc\n1|5|scones");
        // One step suffices now: the mended password, the project and the database come from the
        // stores.
        QCOMPARE(Import({Ok}), QString());
        QCOMPARE(Told(), {u"No keywords were found in project 'Tea & Cake' in the Overture database."_s});
        // "%" itself becomes "%25", which turns "%41" into "%2541". The order of the parameters is
        // compared too.
        QCOMPARE(m_server->Requests().last().Target.split('?').last(),
                 "username=ann&password=a%26b%20%2541%2B%C3%A9&basket_name=Tea%20%26%20Cake&keyword_tool="
                 "Overture");
        QCOMPARE(Import({Cancel}), QString());
    }

    void OtherPageIsNoLogIn_data()
    {
        QTest::addColumn<WebAnswer>("answer");
        QTest::addColumn<QString>("cause");
        QTest::newRow("error") << WebAnswer::OfStatus(503, {}, "Come back later")
                               << "127.0.0.1 answers with status 503.";
        // Arrives with an ordinary status and has enough lines to pass for a list of projects, so
        // it must be recognised by its content.
        QTest::newRow("a network's sign-in page")
            << WebAnswer("\n<!DOCTYPE html>\n<title>Hotel</title>\n<form>\nRoom\n</form>\n") << Foreign;
    }

    void OtherPageIsNoLogIn()
    {
        QFETCH(WebAnswer, answer);
        QFETCH(QString, cause);
        WordTrackerAccount{u"ann"_s, u"secret"_s, true}.Store();
        m_server->Answer(Projects, answer);
        QCOMPARE(Import(), QString());
        QVERIFY(Told().join(u'|').endsWith(u"password.\r\n\r\n"_s + cause));
        // The password travels in the address of the request, so the log must not repeat that
        // address as it stands.
        QVERIFY(!ReadAll(m_home.File(u"rkerror.log"_s)).contains("secret"));
    }

    void CancelEndsTheWait()
    {
        WordTrackerAccount{u"ann"_s, Password, true}.Store();
        WebAnswer late("1|2");
        late.DelayMs = 60'000;
        m_server->Answer(Projects, late);
        QElapsedTimer time;
        time.start();
        // Registered before Import, which does not return while the server delays its answer by 60
        // seconds. A limit of 10 seconds leaves no doubt that the button ended the wait.
        InDialog<frmAbort>([](frmAbort &dialog) { Press(dialog, u"cmdCancel"_s); });
        QCOMPARE(Import(), QString());
        QVERIFY(time.elapsed() < 10'000);
    }

    void UnreadablePasswordIsNotSent()
    {
        // The password is enciphered under different keys and so cannot be read back. The user
        // must be told, and no connection may be opened with the unreadable text.
        WordTrackerAccount{u"ann"_s, TextCipher::Encrypt(u"secret"_s, u"other keys"_s), true}.Store();
        CWordTrackerMgr(nullptr).CheckAccount();
        QVERIFY(Told().join(u'|').endsWith(TextCipher::UnreadablePasswordText()));
        QCOMPARE(m_server->ConnectionCount(), 0);
    }
};

WINDOW_TEST_MAIN(KeywordServiceTest)
#include "KeywordServiceTest.moc"
