#include "core/GlobalModule.h"
#include "missions/windows/MissionCommandWindow.h"
#include "platform/AppInfo.h"
#include "platform/Questions.h"
#include "shell/windows/IconView.h"
#include "shell/windows/MainMDIForm.h"
#include "support/Asked.h"
#include "support/Controls.h"
#include "support/TestHome.h"
#include "support/WholeFiles.h"

#include <QAction>
#include <QProcess>
#include <QTextBrowser>
#include <QToolButton>

using namespace Qt::StringLiterals;

namespace {
// Reads and empties the list, so a comparison covers only the calls since the last one.
QStringList TakeCalls()
{
    const QStringList calls = qApp->property("calls").toStringList();
    qApp->setProperty("calls", {});
    return calls;
}

// The revision becomes four decimals after the 3: 57 gives "3.0057".
QByteArray VersionOfBuild(int revision)
{
    return QByteArray::number(3 + revision / 10000.0, 'f', 4);
}
} // namespace

/// The windows of the three tools, in the main window and with a plugin that stands in for them.
class HostedToolsTest : public QObject {
    Q_OBJECT

    TestHome m_home;
    // Declared after m_home, so it is destroyed before the folder that its files are in.
    std::unique_ptr<MainMDIForm> m_window;

    // Writes the file anew, so opening a name again replaces its content. Null when no mission
    // window comes of it, which the damaged file relies on.
    MissionCommandWindow *Open(const QString &name, const QByteArray &content = {})
    {
        WriteAll(m_home.File(name), content);
        return qobject_cast<MissionCommandWindow *>(m_window->OpenFile(m_home.File(name), false, false));
    }
    QToolButton *Button(const QString &name) const { return Find<QToolButton>(*m_window, u"btn"_s + name); }

private slots:
    void initTestCase()
    {
        // Has to match the program's own revision; UnattendedRunEnds shows that a tool of another
        // build counts as not installed.
        qputenv("TOOL_VERSION", VersionOfBuild(AppInfo::Revision()));
        for (const QString &plugin : {u"KVTsCtl.so"_s, u"KVCwCtl.so"_s, u"KVTkCtl.so"_s})
            QVERIFY(QFile::link(QStringLiteral(TEST_TOOLS), m_home.File(plugin)));
        Questions::SetPresenter({});
        m_window = std::make_unique<MainMDIForm>();
        QVERIFY(GlobalModule::INITIALIZEGLOBALVARIABLES());
        m_window->MDIForm_Load();
        QVERIFY(QTest::qWaitForWindowActive(m_window.get()));
    }

    void cleanup()
    {
        // Comes first, so that calls and questions caused by the closing are thrown away too and
        // don't reach the next test.
        MainWindowHost::Required().CloseAllWindows(true);
        TakeCalls();
        Questions::TakeAsked();
    }

    void OpenRunAndClose_data()
    {
        QTest::addColumn<QString>("file");
        QTest::addColumn<QString>("title");
        QTest::addColumn<QString>("helpPage");
        QTest::newRow("meta tags") << "a.tsf"
                                   << "a.tsf"
                                   << "tagwarden3.hlp/14.html";
        QTest::newRow("page code") << "a.cwf"
                                   << "Cloak Well - a.cwf"
                                   << "cloakwell3.hlp/1.html";
        // The capital letters check that the kind of mission is found whatever the case of the
        // extension; another test uses "a.tkm".
        QTest::newRow("links") << "a.TKM"
                               << "a.TKM"
                               << "tethermark3.hlp/1.html";
    }

    void OpenRunAndClose()
    {
        QFETCH(QString, file);
        QFETCH(QString, helpPage);
        QVERIFY(!Open(u"bad"_s + file, "damaged"));
        // A guarded pointer, because deleting the mission below may destroy the window.
        const QPointer<MissionCommandWindow> form = Open(file);
        QTEST(form->windowTitle(), "title");
        // Opening a file that is already open must give the same window, not a second one.
        QCOMPARE(Open(file), form);

        Button(u"Start"_s)->click();
        // A running mission must keep its window from unloading.
        QVERIFY(modRankora::IsMissionRunning(false) && !form->Unload());
        QVERIFY(!Button(u"Start"_s)->isEnabled() && !Button(u"New"_s)->isEnabled());
        Button(u"Stop"_s)->click();
        Button(u"Save"_s)->click();
        Button(u"Results"_s)->click();
        // Exact comparison: starting and stopping must not show up among the recorded calls.
        QCOMPARE(TakeCalls(), QStringList({u"save"_s, u"results"_s}));

        WriteAll(m_home.File(helpPage), "<p>The tool's own help</p>");
        QTest::keyClick(Find(*form, u"close"_s), Qt::Key_F1);
        QVERIFY(m_window->ActiveForm()->findChild<QTextBrowser *>()->toPlainText().contains("own help"_L1));

        // The answer is queued before the command, since the question comes up while trigger() is
        // still running.
        Questions::AnswerBeforehand({1});
        form->mnuFileDelete->trigger();
        // The window may be gone already or only unloaded; either will do, but the file must no
        // longer exist.
        QVERIFY((!form || form->IsUnloaded()) && !QFile::exists(m_home.File(file)));
    }

    void OneRunAtATimeWithItsPause()
    {
        MissionCommandWindow *other = Open(u"a.cwf"_s);
        MissionCommandWindow *links = Open(u"a.tkm"_s);
        QVERIFY(qApp->property("extensions").toString().startsWith("htm,html,"_L1));
        m_window->mnuEditConnection_Click();
        QCOMPARE(TakeCalls(), {u"connection"_s});

        // The button acts on the window opened last, links, so the start from the other window
        // must be refused.
        Button(u"Start"_s)->click();
        other->mnuMissionStart->trigger();
        QCOMPARE(AskedTitles(), {u"Mission Already Running"_s});
        QVERIFY(other->IsIdle());
        Button(u"Pause"_s)->click();
        QCOMPARE(Button(u"Pause"_s)->text(), u"Unpause"_s);
        Button(u"Pause"_s)->click();
        QCOMPARE(Button(u"Pause"_s)->text(), u"Pause"_s);
        // Ends the run that the button started, as a window with a running mission refuses to
        // unload.
        links->mnuMissionStop->trigger();
    }

    void FinderHearsOfTheEditedPage()
    {
        const QString page = m_home.File(u"tea.htm"_s);
        WriteAll(page, "<title>Tea</title>");
        qApp->setProperty("page", page);
        // Emits the view's signal directly in place of a click on the icon.
        emit Find<IconView>(*m_window->NewMission(MissionType::MetaTagTool), u"IconView1"_s)
            ->ButtonClick(int(MissionType::MissingFinder));
        const ToolWindow *finder = m_window->ActiveForm();
        QCOMPARE(finder->windowTitle(), u"Missing Tag Finder"_s);

        Press(*finder, u"edit"_s);
        QVERIFY(m_window->ActiveForm() != finder && !Button(u"Save"_s)->isEnabled());
        QTest::keyClick(Find(*m_window->ActiveForm(), u"close"_s), Qt::Key_Escape);
        // The tool hears of the page only once the editor window has closed.
        QCOMPARE(TakeCalls(), {u"changed "_s + page});
        QTest::keyClick(Find(*finder, u"edit"_s), Qt::Key_Escape);
        // Unlike the editor window, the finder must stay open on Escape.
        QVERIFY(!finder->IsUnloaded());
    }

    void UnattendedRunEnds_data()
    {
        QTest::addColumn<QByteArray>("mission");
        QTest::addColumn<int>("otherBuild");
        QTest::addColumn<QByteArray>("failure");
        // An empty failure stands for a run that succeeds.
        QTest::newRow("complete") << "complete"_ba << 0 << ""_ba;
        QTest::newRow("closed by hand") << "closed by hand"_ba << 0 << "closed before its end"_ba;
        QTest::newRow("damaged") << "damaged"_ba << 0 << "Unable to open the mission file"_ba;
        QTest::newRow("tool of another build") << "complete"_ba << 1 << "not installed"_ba;
    }

    void UnattendedRunEnds()
    {
        QFETCH(QByteArray, mission);
        QFETCH(int, otherBuild);
        QFETCH(QByteArray, failure);
        WriteAll(m_home.File(u"x.tkm"_s), mission);
        // Removes the log of the row before, so that only this run's entries are judged.
        QFile::remove(m_home.File(u"Scheduler.htm"_s));
        // The started program inherits this variable. With otherBuild at 1 the tool's version is
        // one revision ahead of the program's.
        qputenv("TOOL_VERSION", VersionOfBuild(AppInfo::Revision() + otherBuild));
        QProcess program;
        program.start(AppInfo::ProgramPath(u"Rankora3"_s), {u"START(x.tkm)"_s, u"CLOSE"_s, u"HIDELOG"_s});
        QVERIFY(program.waitForFinished());
        QCOMPARE(program.exitStatus(), QProcess::NormalExit);
        const QByteArray log = ReadAll(m_home.File(u"Scheduler.htm"_s));
        // A failed run must log its reason and the mission's name; a successful one must not name
        // the mission. With an empty failure the first condition always holds, so only the missing
        // name counts.
        QVERIFY2(log.contains(failure) && log.contains("x.tkm") != failure.isEmpty(), log);
    }
};

WINDOW_TEST_MAIN(HostedToolsTest)

#include "HostedToolsTest.moc"
