// A first look at the program without Internet and without a screen: two small search
// engines run here, and Rankora3 ranks a tea shop on them through its own command line.

#include "core/CFile.h"
#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "results/CReportsDataFile.h"
#include "support/SampleEngine.h"
#include "support/WebServer.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QSet>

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

/// Moves the records of a history file into the past; the days that it holds come back.
QSet<double> AgeHistoryFile(const QString &name, int days)
{
    const QString path = CommonProcs::PathJoin(ResultsFolder(), u"%1-%2.dat"_s.arg(name).arg(MissionNumber));
    QSet<double> runDays;
    if (!CommonProcs::FileExists(path))
        return runDays;
    CReportsResults results;
    {
        CReportsDataFile file;
        file.OpenDataFile(path);
        file.ReadResultsData(results);
    }
    for (const RankingResult &result : results) {
        result->RunDate -= days;
        runDays.insert(std::floor(result->RunDate));
    }
    QFile::remove(path);
    CReportsDataFile file;
    file.OpenDataFile(path);
    file.WriteResultsData(results);
    return runDays;
}

/// Archived reports carry their day in their names and in the links between them.
void AgeArchives(int days)
{
    static const QRegularExpression name(u"(archive_[A-Z])(\\d{8})"_s);
    const auto aged = [days](QString text) {
        for (auto match = name.match(text); match.hasMatch(); match = name.match(text, match.capturedEnd())) {
            const QDate day = QDate::fromString(match.captured(2), u"yyyyMMdd"_s).addDays(-days);
            text.replace(match.capturedStart(2), 8, day.toString(u"yyyyMMdd"_s));
        }
        return text;
    };
    const QDir folder(ResultsFolder());
    for (const QString &file : folder.entryList({u"archive_*.htm"_s}, QDir::Files, QDir::Name)) {
        CFile report;
        report.OpenFile(folder.filePath(file), CFile::ReadBytes);
        const QString page = aged(report.ReadFile());
        report.CloseAndDelete();
        report.OpenFile(folder.filePath(aged(file)), CFile::ReadWriteBytes);
        report.WritePartialLine(page);
        report.CloseFile();
    }
}

/// Each run has a day of its own, so that there is always something to compare with.
/// Returns how many days the history holds.
int MakeRoomForToday(MissionDataType &mission)
{
    const int days = std::floor(mission.LastRunDate) == Dates::Today() ? 1 : 0;
    mission.LastRunDate -= days;
    if (mission.PreviousRunDate != 0)
        mission.PreviousRunDate -= days;
    AgeArchives(days);
    AgeHistoryFile(u"LastRun3"_s, days);
    AgeHistoryFile(u"PreviousDay3"_s, days);
    return int(AgeHistoryFile(u"History3"_s, days).size());
}

int RunMission()
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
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
    std::cout << "Done. Open the reports in a browser:\n  " << qPrintable(menu.absoluteFilePath()) << '\n';
    return 0;
}
