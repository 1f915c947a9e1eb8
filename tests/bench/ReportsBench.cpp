#include "../results/TestMission.h"
#include "Bench.h"

#include "core/GlobalModule.h"
#include "missions/ReportArchive.h"
#include "missions/ReportNames.h"
#include "platform/AppInfo.h"
#include "platform/DateValue.h"
#include "reports/CReports.h"
#include "results/CReportsDataFile.h"
#include "support/EventWatch.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

namespace {
constexpr int EngineCount = 20;
constexpr int KeywordCount = 50;
constexpr int Days = 365;
constexpr double Now = 46400.5;

QString Engine(int number)
{
    return u"Engine %1"_s.arg(number);
}

QString Keyword(int number)
{
    return u"green tea %1"_s.arg(number);
}

void DefineEngines()
{
    DefineTestEngines();
    KeyedDataFile &store = GlobalModule::EngineDefinitionStore;
    const QString sample = u"TestEngine"_s;
    QStringList engines;
    for (int i = 1; i <= EngineCount; ++i) {
        engines << Engine(i);
        for (const QString &key : store.Keys()) {
            if (key.startsWith(sample))
                store.SetValue(u"Engine%1"_s.arg(i) + key.mid(sample.size()), store.GetValue(key));
        }
    }
    store.SetValue(u"EngineList@Opal300"_s, engines.join(u','));
}

/// A listing of the user's on each day, a little up and down.
void WriteYear(const QString &path)
{
    CReportsResults results;
    for (int day = Days; day > 0; --day) {
        for (int engine = 1; engine <= EngineCount; ++engine) {
            for (int keyword = 1; keyword <= KeywordCount; ++keyword) {
                const RankingResult result = results.Add();
                result->RunDate = Now - day;
                result->Engine = Engine(engine);
                result->Keyword = Keyword(keyword);
                result->Url = u"site.example/page%1.htm"_s.arg(keyword);
                result->DetailLink =
                    u"Detail-Engine%1-3.htm#KEYEngine%1green_20tea_20%2lc"_s.arg(engine).arg(keyword);
                result->Position(0) = result->Position(1) =
                    (day + engine + keyword) % 35 > 30 ? 0 : (day + keyword) % 30 + 1;
                result->PagesFound = result->Position(0) > 0;
                result->Page = result->PagesFound ? (result->Position(0) + 9) / 10 : 10;
                result->MatchesScanned = 30;
                result->IsFromUserDomain = true;
                result->StatusCode = u"YES"_s;
            }
        }
    }
    CReportsDataFile history;
    history.OpenDataFile(path);
    history.WriteResultsData(results);
}

/// A year of archived reports, with the result pages that they link to.
void WriteArchives(const QString &folder)
{
    constexpr int pagesADay = 526;
    for (int day = 1; day <= Days; ++day) {
        const QString date = MissionModule::DATETOLONG(Now - day);
        const auto write = [&](const QString &name) {
            QFile file(folder + "/archive_"_L1 + name);
            if (!file.open(QIODevice::WriteOnly))
                qFatal("%s cannot be written", qPrintable(name));
        };
        write(u"S%1-Summary-1.htm"_s.arg(date));
        write(u"E%1-EngineSummary-1.htm"_s.arg(date));
        for (int engine = 1; engine <= EngineCount; ++engine)
            write(u"D%1-Detail-Engine%2-3.htm"_s.arg(date).arg(engine));
        for (int page = 0; page < pagesADay; ++page)
            write(u"K%1-KW-Engine1-%2.htm"_s.arg(date).arg(page));
    }
}
} // namespace

int main(int argc, char **argv)
{
    const TestHome home;
    QCoreApplication application(argc, argv);
    AppInfo::InstallShippedData();
    DefineEngines();

    TestMission mission(home);
    MissionDataType &record = mission.Record();
    record.DomainName = u"site.example"_s;
    record.CompetitorDomains = u"rival.example,other3.example"_s;
    record.SearchKeywordsCheck = 1;
    record.TemplateTheme = u"3"_s;
    record.LastRunDate = record.PreviousRunDate = Now - 1;
    for (int MissionDataType::*box :
         {&MissionDataType::chkVisStats, &MissionDataType::chkSummary, &MissionDataType::chkDetail})
        record.*box = 1;
    Dates::SetClockForTests(Now);
    mission.StartRun(Now);
    QStringList addresses;
    for (int i = 1; i <= 29; ++i)
        addresses << u"other%1.example/"_s.arg(i);
    for (int engine = 1; engine <= EngineCount; ++engine) {
        for (int keyword = 1; keyword <= KeywordCount; ++keyword) {
            QStringList page = addresses;
            page.insert((engine + keyword) % 29, u"site.example/page%1.htm"_s.arg(keyword));
            mission.AddSearch(Engine(engine), Keyword(keyword), {ResultPage(page)});
        }
    }
    WriteYear(ReportRunFiles(record).HistoryFile);
    WriteArchives(record.OutputPath);

    struct Step {
        const char *Name;
        bool (CReports::*Run)();
    };
    CReports reports(mission);
    double total = 0;
    qint64 longest = 0;
    EventWatch watch; // the window answers while the reports are written
    for (const Step &step : {Step{"Init", &CReports::Init},
                             {"Matches, details, summary", &CReports::CreateSummaryDetailReports},
                             {"Previous data", &CReports::GetPreviousData},
                             {"Results, engine summary", &CReports::CreateEngineSummaryReport},
                             {"Competitive", &CReports::CreateCompetitiveAnalysisReport},
                             {"Page and keyword", &CReports::CreatePageAndKeywordReport},
                             {"Keyword summary", &CReports::CreateKeywordSummaryReport},
                             {"Alert", &CReports::CreateAlertReport},
                             {"History", &CReports::SaveHistory},
                             {"Trend", &CReports::CreateTrendReport},
                             {"URL verification", &CReports::CreateURLVerificationReport},
                             {"Menu", &CReports::CreateMenuFile}}) {
        watch.TakeLongest();
        bool written = false;
        const double time = Bench::Milliseconds([&] { written = (reports.*step.Run)(); });
        const qint64 wait = watch.TakeLongest();
        total += time;
        longest = std::max(longest, wait);
        std::printf("%-40s %9.2f ms   longest wait for events %lld ms%s\n", step.Name, time, wait,
                    written ? "" : "   FAILED");
    }
    std::printf("%-40s %9.2f ms   (aim: below 10000)\n", "All reports of a year", total);
    std::printf("%-40s %9lld ms   (aim: 50)\n", "Longest wait for events in reports", longest);
    std::printf(
        "%-40s %9.0f bytes a day and keyword   (aim: below 209)\n", "Size of the trend",
        double(QFileInfo(record.OutputPath + u'/' + MissionModule::CREATEEXTRAREPORTNAME(u"Trend"_s, record))
                   .size())
            / (Days * EngineCount * KeywordCount));

    GlobalModule::MissionRecords.at(0)->LastRunDate = Now;
    GlobalModule::MissionRecords.at(0)->chkArchiveFiles = 2; // as after the first archiving
    watch.TakeLongest();
    MissionModule::ARCHIVEPREVIOUSMISSION(record.OutputPath, 0, false);
    Bench::Print("Longest wait while they are archived", double(watch.TakeLongest()), 100);

    Bench::Print("Menu with a year of archives", Bench::Milliseconds([&] { reports.CreateMenuFile(); }),
                 1000);
    return 0;
}
