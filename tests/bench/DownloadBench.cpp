#include "bench/Bench.h"
#include "core/GlobalModule.h"
#include "download/Download.h"
#include "platform/MemoryUse.h"
#include "support/EventWatch.h"
#include "support/TestHome.h"
#include "support/WebServer.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QProcess>

#include <limits>
#include <sys/resource.h>

using namespace Qt::StringLiterals;

namespace {

constexpr int Slots = 10;

SearchJobs MakeSearches(const TestHome &home, const QString &address, int engines, int searchesEach)
{
    static int round = 0; // deleting the files of the one before would take time
    ++round;
    SearchJobs jobs;
    for (int i = 0; i < engines * searchesEach; ++i) {
        const auto search = std::make_shared<EngineClass>();
        search->SetEngineName(u"Engine%1"_s.arg(i % engines));
        search->SetKeyword(u"keyword %1"_s.arg(i));
        search->RecordsReturnedAtATime = search->NumMatches = 10;
        search->EndOfPageString = u"</html>"_s;
        search->SearchURL = address;
        search->LocalFileName = home.File(u"page%1-%2.htm"_s.arg(round).arg(i));
        jobs.Add(search, search->IDString());
    }
    return jobs;
}

/// Runs the searches as a ranking mission does and lets `finished` look on.
void RunSearches(const SearchJobs &jobs, const std::function<void()> &finished = {})
{
    Download download;
    download.SearchType = Download::RankingSearches;
    download.MaxSimulDownloads = Slots;
    QEventLoop loop;
    QObject::connect(&download, &Download::EndRun, &loop, &QEventLoop::quit, Qt::QueuedConnection);
    if (finished)
        QObject::connect(&download, &Download::DownloadComplete, &loop, finished);
    download.Run(jobs);
    loop.exec();
    if (download.SuccessfulCount() != jobs.Count())
        qFatal("Only %d searches succeeded: %s", download.SuccessfulCount(),
               qPrintable(download.FailedList().Texts().value(0)));
}

void FetchWithCurl(const TestHome &home, const QString &address, int pages)
{
    // Writing over old files would make the file system wait for the disk.
    static int round = 0;
    const QString files = home.File(u"curl%1-#1.htm"_s.arg(++round));
    const QStringList arguments{u"--no-progress-meter"_s,
                                u"--parallel"_s,
                                u"--parallel-max"_s,
                                QString::number(Slots),
                                address + u"?[1-%1]"_s.arg(pages),
                                u"--output"_s,
                                files};
    if (QProcess::execute(u"curl"_s, arguments) != 0)
        qFatal("curl failed.");
}

/// Of this thread and of the programs that it has run; the server's thread is not counted.
double ProcessorMillisecondsSoFar()
{
    double milliseconds = 0;
    for (const auto whose : {RUSAGE_THREAD, RUSAGE_CHILDREN}) {
        rusage used{};
        getrusage(whose, &used);
        for (const timeval &time : {used.ru_utime, used.ru_stime})
            milliseconds += double(time.tv_sec) * 1e3 + double(time.tv_usec) / 1e3;
    }
    return milliseconds;
}

/// curl's times vary tenfold with what the system remembers of the route: each side's best counts.
struct BestTimes {
    double Clock = std::numeric_limits<double>::max();
    double Processor = std::numeric_limits<double>::max();

    void Measure(const std::function<void()> &work)
    {
        const double before = ProcessorMillisecondsSoFar();
        Clock = std::min(Clock, Bench::Milliseconds(work));
        Processor = std::min(Processor, ProcessorMillisecondsSoFar() - before);
    }
};

void MeasurePages(const TestHome &home)
{
    constexpr int pages = 1000;
    WebServer server;
    const QByteArray line =
        "<p>A result with a <a href=\"http://www.example.com/\">link</a> and some text.</p>\r\n";
    server.Answer(u"/page"_s,
                  WebAnswer("<html><head><meta charset=\"utf-8\"><title>Results</title></head><body>"
                            + line.repeated(100 * 1024 / line.size()) + "</body></html>"));
    qint64 longest = 0;
    const auto run = [&] {
        const SearchJobs jobs = MakeSearches(home, server.Url(u"/page"_s), 1, pages);
        EventWatch watch;
        RunSearches(jobs);
        longest = std::max(longest, watch.TakeLongest());
    };
    BestTimes ours;
    BestTimes curls;
    BestTimes curlStart; // no part of fetching pages
    for (int i = 0; i < 5; ++i) {
        ours.Measure(run);
        curls.Measure([&] { FetchWithCurl(home, server.Url(u"/page"_s), pages); });
        curlStart.Measure([&] { FetchWithCurl(home, server.Url(u"/page"_s), 1); });
    }
    Bench::Print("1,000 pages (reference: curl)", ours.Clock, curls.Clock - curlStart.Clock);
    Bench::Print("    processor time", ours.Processor, curls.Processor - curlStart.Processor);
    Bench::Print("Longest stop of events (reference: 50 ms)", double(longest), 50);
}

/// What a search costs must not depend on how many others wait or are finished.
void MeasureLongRun(const TestHome &home)
{
    constexpr int engines = 20;
    constexpr int searchesEach = 1000;
    constexpr int part = 2000;
    WebServer server;
    server.Answer(u"/page"_s, WebAnswer("<html><body>nothing found</body></html>"));
    QElapsedTimer timer;
    std::vector<double> times;
    const SearchJobs jobs = MakeSearches(home, server.Url(u"/page"_s), engines, searchesEach);
    timer.start();
    int count = 0;
    RunSearches(jobs, [&] {
        if (++count % part == 0)
            times.push_back(double(timer.restart()));
    });
    Bench::Print("20,000 searches: the last 2,000 (first)", times.back(), times.front());
}

} // namespace

int main(int argc, char *argv[])
{
    KeepFreedMemory(); // as the program does
    const TestHome home;
    const QCoreApplication application(argc, argv);
    MeasurePages(home);
    MeasureLongRun(home);
}
