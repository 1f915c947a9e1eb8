#include "SampleStore.h"
#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "platform/KeyedDataFile.h"
#include "support/Installation.h"
#include "support/SampleEngine.h"
#include "support/TestHome.h"
#include "support/WebServer.h"

#include <QDirIterator>
#include <QRegularExpression>
#include <QTest>

using namespace Qt::StringLiterals;

namespace {
struct Ended {
    int Code;
    QByteArray Output;
};

Ended Run(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.setProcessChannelMode(QProcess::MergedChannels);
    process.start(program, arguments);
    const bool ended = process.waitForFinished(120'000) && process.exitStatus() == QProcess::NormalExit;
    return {ended ? process.exitCode() : -1, process.readAll()};
}
} // namespace

/// The library and the programs as an installation has them.
class InstalledTest : public QObject {
    Q_OBJECT

    TestHome m_home;
    Installation m_installed;
    QString m_library = m_installed.File(QStringLiteral(LIBRARY_FOLDER "/liblldbmanager.so"));
    QString m_loader = m_installed.File(u"bin/lldbManager_DataLoader"_s);

    QByteArray Client(const QStringList &arguments) const
    {
        const Ended client =
            Run(AppInfo::ProgramPath(u"reportstore_client"_s), QStringList{m_library} + arguments);
        return client.Code == 0 ? client.Output : "failed: " + client.Output;
    }

private slots:
    void NeedsNothingOutsideThePrefix()
    {
        QVERIFY(Run(u"ldd"_s, {m_loader}).Output.contains("=> " + m_installed.Prefix().toUtf8()));
        const QString headers = m_installed.File(u"include/rankora/"_s);
        QVERIFY(QFile::exists(headers + u"reportstore/lldbmanager.h"_s));
        const QRegularExpression include(u"#include \"(.*)\""_s);
        for (QDirIterator header(headers, QDir::Files, QDirIterator::Subdirectories); header.hasNext();) {
            for (const auto &match : include.globalMatch(QString::fromUtf8(ReadAll(header.next()))))
                QVERIFY2(QFile::exists(headers + match.captured(1)), qPrintable(match.captured(1)));
        }
    }

    void CalledByName()
    {
        SampleStore store;
        QVERIFY(Client({store.File(u"no/such"_s)}).startsWith("raised: Cannot create the folder"));
        QVERIFY(Client({store.Path, u"P1_Top_cfg.ini"_s}).startsWith("20 LoadLLData() meta file missing"));
        SampleExport().WriteTo(store.Result());
        QCOMPARE(Client({store.Path, u"P1_Top_cfg.ini"_s}), "0 success");
        QCOMPARE(Sql(store.Control(),
                     u"SELECT type, count(*) FROM sqlite_master WHERE name NOT LIKE 'sqlite%' GROUP BY type; "
                     "SELECT Version, MinorVersion, BuildNumber FROM Control_Version"_s),
                 u"index|2; table|10; view|8; 7.1|7.1b|15093"_s);

        store.MoveTo(u"moved"_s);
        QCOMPARE(Client({store.Path}), "0 success");
        QCOMPARE(Sql(store.Control(),
                     u"ATTACH (SELECT File FROM LinkedTables WHERE SourceTable = 'LL_Data') AS report; "
                     "SELECT Page FROM report.LL_Data"_s),
                 u"/tea; /cake"_s);
    }

    void RankingRunFillsTheStore()
    {
        const SampleEngine engine;
        WebServer server;
        server.Answer(u"*"_s, [&](const WebRequest &request) { return engine.Answer(request.Target); });
        KeyedDataFile definitions;
        QVERIFY(definitions.Load(m_installed.File(u"share/rankora-data/rk_eng2.cfg"_s)));
        SampleEngine::AddDefinition(definitions, server.Url());
        definitions.Save(m_home.File(AppInfo::EngineStoreFileName()));

        const SampleStore store;
        const QString keyword = SampleEngine::Keywords().first();
        MissionDataType mission = MissionModule::EmptyMissionRecord();
        mission.MissionID = 1;
        mission.MissionName = u"Shop чай"_s;
        mission.DomainName = SampleEngine::Domain();
        mission.SearchKeywords = keyword + u"\r\nчай"_s;
        mission.SearchKeywordsCheck = mission.chkExportToGlintboard = 1;
        mission.PickedEngines = {u"Test Engine"_s};
        mission.OutputPath = m_home.File(u"reports"_s);
        mission.txtGBDataStoreLocation = store.Path;
        mission.lblMissionGuid = u"G"_s;
        QVERIFY(MissionModule::WRITEMISSIONTOFILE(mission, m_home.File(u"shop.mis"_s)));
        const auto runMission = [&] {
            return Run(m_installed.File(u"bin/Rankora3"_s),
                       {u"START(%1)"_s.arg(m_home.File(u"shop.mis"_s)), u"CLOSE"_s, u"HIDELOG"_s});
        };
        WriteAll(m_home.File(u"lldbManager.ini"_s), "[debug]\ndebug=on\n"); // the export's files stay
        QCOMPARE(runMission().Code, 0);

        const QString data = store.File(u"LL_Exports/SearchRankings_Shop.MDB"_s);
        const QString count = u"SELECT count(*) FROM LL_Data"_s;
        const qsizetype exported =
            ReadAll(store.File(u"temp/RDE_RESULTS/G_RKREPORTER_data1.csv"_s)).count('\n') - 1;
        QCOMPARE(Sql(data, count), QString::number(exported));
        QCOMPARE(Run(m_loader, {store.Path + u", G_RKREPORTER_cfg.ini"_s}).Code, 0);
        QCOMPARE(Sql(data, count), QString::number(exported));
        QCOMPARE(
            Sql(data, u"SELECT DISTINCT ProfileDescription, DimensionDepth FROM Control_Profile, LL_Data"_s),
            u"Shop чай|1"_s);

        const QString help =
            QString::fromUtf8(ReadAll(m_installed.File(u"share/rankora-data/help/reportstore.html"_s)));
        const QString query = help.section(u"<pre>"_s, 1).section(u'"', 1, 1).replace(u"&gt;"_s, u">"_s);
        const qsizetype place = SampleEngine::Ranking(keyword, 0).indexOf(SampleEngine::Domain()) + 1;
        QCOMPARE(Sql(data, query).section(u';', 0, 0).section(u'|', 1),
                 u"Test Engine|%1|%2.0"_s.arg(keyword).arg(place));
        QCOMPARE(Sql(data, u"SELECT DISTINCT Keyword FROM LL_Data ORDER BY 1"_s), keyword + u"; чай"_s);

        WriteAll(data, QByteArray(5000, 'x'));
        QVERIFY(runMission().Output.contains("The rankings did not reach the Glintboards."));
        const QByteArray log = ReadAll(m_home.File(u"Scheduler.htm"_s));
        QVERIFY2(log.contains("did not reach the Glintboards") && log.contains("file is not a database"),
                 log);
    }
};

QTEST_GUILESS_MAIN(InstalledTest)
#include "InstalledTest.moc"
