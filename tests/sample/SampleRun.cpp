// A first look at the program without Internet and without a screen: two small search
// engines run here, and Rankora3 ranks a tea shop on them through its own command line.
// Then the page critic looks at one of the shop's pages.

#include "SampleCritic.h"
#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "support/PastDays.h"
#include "support/SampleEngine.h"
#include "support/WebServer.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QProcess>

#include <iostream>

using namespace Qt::StringLiterals;

namespace {

constexpr int RunTimeLimitMs = 120'000;
constexpr int MissionNumber = 1;
const QStringList Engines{u"Meadow Search"_s, u"Harbour Search"_s};

QString Home()
{
    return AppInfo::ProgramFolder();
}
QString MissionFile()
{
    return CommonProcs::PathJoin(Home(), u"Riverside Tea.mis"_s);
}
QString ResultsFolder()
{
    return CommonProcs::PathJoin(Home(), u"Results/Riverside Tea"_s);
}

MissionDataType NewMission()
{
    MissionDataType mission = MissionModule::EmptyMissionRecord();
    mission.MissionID = MissionNumber;
    mission.MissionName = u"Riverside Tea"_s;
    mission.DomainName = SampleEngine::Domain();
    mission.CompetitorDomains = SampleEngine::CompetitorDomains().join(u", "_s);
    mission.SearchKeywords = SampleEngine::Keywords().join(u"\r\n"_s);
    mission.SearchKeywordsCheck = 1;
    mission.PickedEngines = Engines;
    mission.OutputPath = ResultsFolder();
    mission.chkArchiveFiles = 2;
    return mission;
}

int RunMission()
{
    for (const char *screen : {"DISPLAY", "WAYLAND_DISPLAY", "QT_QPA_PLATFORM"})
        qunsetenv(screen);
    QProcess program;
    program.setProcessChannelMode(QProcess::ForwardedChannels);
    program.start(AppInfo::ProgramPath(u"Rankora3"_s),
                  {u"START(%1)"_s.arg(MissionFile()), u"CLOSE"_s, u"HIDELOG"_s});
    if (!program.waitForFinished(RunTimeLimitMs)) {
        program.kill();
        program.waitForFinished();
        return 1;
    }
    return program.exitCode();
}
} // namespace

int main(int argc, char *argv[])
{
    QCoreApplication application(argc, argv);
    AppInfo::InstallShippedData();

    MissionDataType mission;
    if (!CommonProcs::FileExists(MissionFile())
        || !MissionModule::READMISSIONFROMFILE(mission, MissionFile()))
        mission = NewMission();
    const int earlierDays = MakeRoomForToday(mission);

    const QString storePath = CommonProcs::PathJoin(Home(), AppInfo::EngineStoreFileName());
    KeyedDataFile definitions;
    definitions.Load(storePath);
    std::vector<SampleEngine> engines(Engines.size());
    std::vector<std::unique_ptr<WebServer>> servers;
    for (std::size_t i = 0; i < engines.size(); ++i) {
        SampleEngine &engine = engines[i];
        engine.Day = earlierDays + 5 * int(i); // the engines do not agree
        servers.push_back(std::make_unique<WebServer>());
        servers.back()->Answer(
            u"*"_s, [&engine](const WebRequest &request) { return engine.Answer(request.Target); });
        SampleEngine::AddDefinition(definitions, servers.back()->Url(), Engines.at(int(i)));
    }
    definitions.Save(storePath);
    if (!MissionModule::WRITEMISSIONTOFILE(mission, MissionFile()))
        return 1;

    std::cout << "Ranking " << qPrintable(mission.DomainName) << " for " << SampleEngine::Keywords().size()
              << " keywords on " << Engines.size() << " local search engines ..." << std::endl;
    const QDateTime start = QDateTime::currentDateTime();
    const int exitCode = RunMission();
    const QFileInfo menu(CommonProcs::PathJoin(ResultsFolder(), u"menu.htm"_s));
    if (exitCode != 0 || !menu.exists() || menu.lastModified() < start) {
        std::cerr << "The run failed. See " << qPrintable(CommonProcs::PathJoin(Home(), u"Scheduler.htm"_s))
                  << " and " << qPrintable(CommonProcs::PathJoin(Home(), u"rkerror.log"_s)) << '\n';
        return 1;
    }
    const QString advice = CriticiseSamplePage();
    if (advice.isEmpty())
        return 1;
    std::cout << "The page critic's advice on one of the site's pages:\n  " << qPrintable(advice) << '\n';
    std::cout << "Done. Open the reports in a browser:\n  " << qPrintable(menu.absoluteFilePath()) << '\n';
    return 0;
}
