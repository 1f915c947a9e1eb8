#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "platform/KeyedDataFile.h"
#include "support/Installation.h"
#include "support/SampleEngine.h"
#include "support/TestHome.h"
#include "support/WebServer.h"
#include "support/WholeFiles.h"

#include <QDir>
#include <QProcess>
#include <QSignalSpy>
#include <QTest>

#include <unistd.h>

using namespace Qt::StringLiterals;

class InstallTest : public QObject {
    Q_OBJECT

    TestHome m_home;

private slots:
    void KnownToTheDesktop()
    {
        const Installation package(true);
        const QString entry = package.File(u"share/applications/rankora.desktop"_s);
        QCOMPARE(QProcess::execute(u"desktop-file-validate"_s, {entry}), 0);
        QVERIFY(ReadAll(entry).contains("Exec=\"/usr/bin/Rankora3\""));
        QVERIFY(QFile::exists(package.File(u"share/icons/hicolor/scalable/apps/rankora.svg"_s)));

        const Installation installed;
        QVERIFY(
            ReadAll(installed.File(u"share/mime/globs2"_s)).contains("application/x-rankora-ranking:*.mis"));
        QVERIFY(ReadAll(installed.File(u"share/applications/mimeinfo.cache"_s))
                    .contains("application/x-rankora-ranking=rankora.desktop"));
    }

    /// As after an installation below ~/.local.
    void KeepsTheUsersFilesApartFromItsOwn()
    {
        const Installation installed;
        const QDir shipped(installed.File(u"share/rankora-data"_s));
        const QStringList before = shipped.entryList();
        QProcess::execute(u"env"_s,
                          {u"RANKORA_HOME="_s, u"XDG_DATA_HOME="_s + installed.File(u"share"_s),
                           u"QT_QPA_PLATFORM=offscreen"_s, installed.File(u"bin/Rankora3"_s),
                           u"START(none.mis)"_s, u"CLOSE"_s, u"HIDELOG"_s});
        QVERIFY(QFile::exists(installed.File(u"share/Rankora/rankor30.ini"_s)));
        QCOMPARE(QDir(shipped.path()).entryList(), before);
    }

    void RunsAMissionForAnOrdinaryUser()
    {
        const Installation installed;
        const SampleEngine engine;
        WebServer server;
        server.Answer(u"*"_s, [&](const WebRequest &request) { return engine.Answer(request.Target); });
        KeyedDataFile definitions;
        QVERIFY(definitions.Load(installed.File(u"share/rankora-data/rk_eng2.cfg"_s)));
        // By name, which the installed KVDnsCli has to look up.
        SampleEngine::AddDefinition(definitions, server.Url().replace(u"127.0.0.1"_s, u"localhost"_s));
        definitions.Save(m_home.File(AppInfo::EngineStoreFileName()));

        MissionDataType mission = MissionModule::EmptyMissionRecord();
        mission.MissionID = 1;
        mission.MissionName = u"Shop"_s;
        mission.DomainName = SampleEngine::Domain();
        mission.SearchKeywords = SampleEngine::Keywords().first();
        mission.SearchKeywordsCheck = 1;
        mission.PickedEngines = {u"Test Engine"_s};
        mission.OutputPath = m_home.File(u"reports"_s);
        QVERIFY(MissionModule::WRITEMISSIONTOFILE(mission, m_home.File(u"shop.mis"_s)));

        QStringList command{installed.File(u"bin/Rankora3"_s), u"START(shop.mis)"_s, u"CLOSE"_s,
                            u"HIDELOG"_s};
        if (geteuid() == 0) {
            QCOMPARE(QProcess::execute(u"chown"_s, {u"-R"_s, u"nobody"_s, m_home.Path()}), 0);
            command =
                QStringList{u"setpriv"_s, u"--reuid=nobody"_s, u"--regid=nogroup"_s, u"--clear-groups"_s}
                + command;
        }
        QProcess program;
        QSignalSpy finished(&program, &QProcess::finished);
        program.setWorkingDirectory(m_home.Path());
        program.start(command.first(), command.mid(1));
        QVERIFY(finished.wait(60'000));
        QCOMPARE(program.exitCode(), 0);
        const QByteArray log = ReadAll(m_home.File(u"Scheduler.htm"_s));
        QVERIFY2(log.contains("Completed"), log);
        QVERIFY(ReadAll(m_home.File(u"reports/Summary-1.htm"_s)).contains(SampleEngine::Domain().toUtf8()));
    }
};

QTEST_GUILESS_MAIN(InstallTest)

#include "InstallTest.moc"
