// A year of an agency's mission: what its reports cost does not grow with what lies behind it.
#include "../results/TestMission.h"
#include "Bench.h"

#include "core/GlobalModule.h"
#include "missions/ReportNames.h"
#include "platform/AppInfo.h"
#include "platform/DateValue.h"
#include "platform/MemoryUse.h"
#include "reports/CReports.h"
#include "reports/HistoryExport.h"
#include "results/CReportsDataFile.h"
#include "support/EventWatch.h"

#include <QCoreApplication>
#include <QFileInfo>

#include <sys/resource.h>

using namespace Qt::StringLiterals;

namespace {
constexpr int Keywords = 250;
constexpr int Days = 365;
constexpr int Listings = 10; ///< a search; the first is the user's, the others are competitors'
constexpr double Now = 46400.5;
const QStringList Engines{u"Test Engine"_s, u"Other Engine"_s};

QString Keyword(int number)
{
    return u"green tea %1"_s.arg(number);
}

QString Site(int number)
{
    return number == 0 ? u"site.example"_s : u"rival%1.example"_s.arg(number);
}

void WriteDay(CReportsDataFile &history, int daysAgo)
{
    CReportsResults results;
    for (const QString &engine : Engines) {
        for (int keyword = 0; keyword < Keywords; ++keyword) {
            for (int listing = 0; listing < Listings; ++listing) {
                const RankingResult result = results.Add();
                result->RunDate = Now - daysAgo;
                result->Engine = engine;
                result->Keyword = Keyword(keyword);
                result->Url = Site(listing * 3) + u"/page%1.htm"_s.arg(keyword);
                result->DetailLink =
                    u"Detail-TestEngine-3.htm#KEYTestEnginegreen_20tea_20%1lc"_s.arg(keyword);
                result->Position(0) = result->Position(1) = (daysAgo + keyword + listing) % 30 + 1;
                result->PagesFound = true;
                result->Page = (result->Position(0) + 9) / 10;
                result->MatchesScanned = 30;
                result->IsFromUserDomain = listing == 0;
                result->StatusCode = u"YES"_s;
            }
        }
    }
    history.WriteResultsData(results);
}

double Megabytes()
{
    rusage used{};
    getrusage(RUSAGE_SELF, &used);
    return double(used.ru_maxrss) * 1024 / 1e6;
}
} // namespace

int main(int argc, char **argv)
{
    KeepFreedMemory();
    const TestHome home;
    const QCoreApplication application(argc, argv);
    AppInfo::InstallShippedData();
    DefineTestEngines();

    TestMission mission(home);
    MissionDataType &record = mission.Record();
    QStringList rivals;
    for (int i = 1; i <= 30; ++i)
        rivals << Site(i);
    record.DomainName = Site(0);
    record.CompetitorDomains = rivals.join(u',');
    record.SearchKeywordsCheck = record.chkTrend = record.ExportData = 1;
    record.ExportIncludeCompetitor = 1;
    record.ExportColumns.fill(true);
    record.LastRunDate = record.PreviousRunDate = Now - 1;
    Dates::SetClockForTests(Now);
    mission.StartRun(Now);
    for (const QString &engine : Engines) {
        for (int i = 0; i < Keywords; ++i) {
            QStringList page;
            for (int listing = 0; listing < 30; ++listing)
                page << Site(listing) + u"/page%1.htm"_s.arg(i);
            mission.AddSearch(engine, Keyword(i), {ResultPage(page)});
        }
    }
    {
        CReportsDataFile history;
        history.OpenDataFile(ReportRunFiles(record).HistoryFile);
        for (int day = Days; day > 0; --day)
            WriteDay(history, day);
    }
    std::printf("%-40s %9.0f MB, memory so far %.0f MB\n", "A year's history",
                double(QFileInfo(ReportRunFiles(record).HistoryFile).size()) / 1e6, Megabytes());

    CReports reports(mission);
    EventWatch watch;
    double total = 0;
    qint64 longest = 0;
    const auto step = [&](const char *name, const std::function<bool()> &work) {
        watch.TakeLongest();
        bool done = false;
        const double time = Bench::Milliseconds([&] { done = work(); });
        const qint64 wait = watch.TakeLongest();
        total += time;
        longest = std::max(longest, wait);
        std::printf("%-40s %9.2f ms   longest wait for events %lld ms   memory %.0f MB%s\n", name, time, wait,
                    Megabytes(), done ? "" : "   FAILED");
    };
    step("Matches, details, summary",
         [&] { return reports.Init() && reports.GetPreviousData() && reports.CreateSummaryDetailReports(); });
    step("Results, engine summary", [&] { return reports.CreateEngineSummaryReport(); });
    step("History", [&] { return reports.SaveHistory(); });
    step("Trend", [&] { return reports.CreateTrendReport(); });
    step("Text export", [&] {
        return Reports1::ExportASCII({.Mission = record,
                                      .Filename = home.File(u"export.txt"_s),
                                      .DataFileName = ReportRunFiles(record).HistoryFile,
                                      .FromDate = {},
                                      .ToDate = {},
                                      .bSilent = true})
            .Success;
    });
    std::printf("%-40s %9.2f ms   (aim: below 20000), memory %.0f MB (aim: below 300)\n", "All", total,
                Megabytes());
    std::printf("%-40s %9lld ms   (aim: 50)\n", "Longest wait for events", longest);
}
