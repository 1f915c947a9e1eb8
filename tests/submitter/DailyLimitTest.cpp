#include "core/GlobalModule.h"
#include "submitter/MissionWindow.h"
#include "support/TestHome.h"

#include <QProcess>

using namespace Qt::StringLiterals;

namespace {
// What the test tells its sessions
constexpr char DomainVariable[] = "RANKORA_TEST_DOMAIN";
constexpr char LimitVariable[] = "RANKORA_TEST_LIMIT";

const QString Recommended = u"40 (Recommended!)"_s;

QString MissionFile()
{
    return GlobalModule::ProgramFolder + u"/shop.smis"_s;
}

QComboBox *LimitBox(const QDialog &chooser)
{
    auto *tree = Find<TreeList>(chooser, u"lstEngines(0)"_s);
    tree->SetCurrentIndex(tree->FindItem(SubmissionSites::Open));
    return Find<QComboBox>(chooser, u"cboSubmissionLimit"_s);
}
} // namespace

/// What the user does between a start of the program and its end; each in a process of its own.
class Session : public QObject {
    Q_OBJECT

    static void MakeMission(const std::function<void(QDialog &)> &inChooser)
    {
        QStringList pages;
        for (int page = 1; page <= 60; ++page)
            pages += u"tea%1.htm"_s.arg(page);
        const MissionWindow window;
        window.FillIn(qEnvironmentVariable(DomainVariable));
        window.AddPages(pages, {SubmissionSites::Open}, inChooser);
        window.SaveAs(MissionFile());
    }

private slots:
    void init()
    {
        QVERIFY(GlobalModule::INITIALIZEGLOBALVARIABLES());
        Questions::SetPresenter({});
    }

    void cleanup()
    {
        if (!QTest::currentTestFailed())
            GlobalModule::TERMINATEPROGRAM();
    }

    void KeepTheRecommendation()
    {
        MakeMission([](QDialog &chooser) { QCOMPARE(LimitBox(chooser)->currentText(), Recommended); });
    }

    void ChooseFifty()
    {
        MakeMission([](QDialog &chooser) {
            QCOMPARE(LimitBox(chooser)->currentText(), Recommended);
            Questions::AnswerBeforehand({1}); // "Yes"
            QTest::keyClick(LimitBox(chooser), Qt::Key_Down);
        });
    }

    void LookAndStart()
    {
        const QString limit = qEnvironmentVariable(LimitVariable);
        const MissionWindow window(MissionFile());
        InDialog<frmEngines>([&](QDialog &sites) {
            const QString shown = LimitBox(sites)->currentText();
            Press(sites, u"cmdCancel"_s);
            QCOMPARE(shown.section(u' ', 0, 0), limit);
        });
        window.Click("cmdEngines");
        QCOMPARE(window.Rows().filter(u"x "_s).size(), 60);

        QStringList pressed;
        Questions::SetPresenter([&](const Questions::Box &box) {
            pressed += box.Buttons.first();
            return 1;
        });
        window.Click("cmdStart");
        QVERIFY(window.WaitForEndOfRun());
        Questions::SetPresenter({});
        QVERIFY2(pressed.contains(u"&Submit %1 Today"_s.arg(limit)), qPrintable(pressed.join(u'|')));
        QCOMPARE(window.Rows().filter(u"x "_s).size(), 60 - limit.toInt());
    }
};

class DailyLimitTest : public QObject {
    Q_OBJECT

private slots:
    void ChosenLimitOutlivesTheProgram_data()
    {
        QTest::addColumn<QString>("firstSession");
        QTest::addColumn<int>("sent");
        QTest::newRow("recommended") << "KeepTheRecommendation" << 40;
        QTest::newRow("chosen") << "ChooseFifty" << 50;
    }

    void ChosenLimitOutlivesTheProgram()
    {
        QFETCH(QString, firstSession);
        QFETCH(int, sent);
        const TestHome home;
        const SubmissionSites sites;
        KeyedDataFile definitions;
        sites.AddDefinitions(definitions);
        definitions.SetValue(u"VERSION"_s, u"9999"_s); // else the shipped store takes its place
        definitions.Save(home.File(u"submitter30.cfg"_s));
        qputenv(DomainVariable, sites.Domain().toUtf8());
        qputenv(LimitVariable, QByteArray::number(sent));

        for (const QString &session : {firstSession, u"LookAndStart"_s})
            QCOMPARE(QProcess::execute(QCoreApplication::applicationFilePath(), {session}), 0);
        QCOMPARE(sites.Directories.Requests(u"/open/take"_s).size(), sent);
        QStringList accepted = sites.Accepted(SubmissionSites::Open);
        accepted.removeDuplicates();
        QCOMPARE(accepted.size(), sent);
    }
};

int main(int argc, char **argv)
{
    Application application(argc, argv);
    if (qEnvironmentVariableIsSet(DomainVariable)) {
        const IdleMainWindow window;
        IdleMainForm frame;
        Session session;
        return QTest::qExec(&session, argc, argv);
    }
    DailyLimitTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "DailyLimitTest.moc"
