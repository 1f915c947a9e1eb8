#include "bench/Bench.h"
#include "controls/MultiList.h"
#include "core/GlobalModule.h"
#include "manager/windows/frmMissionManager.h"
#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "support/EventWatch.h"
#include "support/TestHome.h"

#include <QApplication>
#include <QDir>

#include <sys/inotify.h>
#include <unistd.h>

#include <ctime>

using namespace Qt::StringLiterals;

namespace {
constexpr int Rounds = 5;

void WriteMissions(const QDir &folder, int count)
{
    MissionDataType mission = MissionModule::EmptyMissionRecord();
    folder.mkpath(u"."_s);
    for (int i = 0; i < count; ++i) {
        mission.DomainName = u"www.site%1.example"_s.arg(i * 7919 % count);
        mission.LastRunDate = 46000.25 + i % 300;
        MissionModule::WRITEMISSIONTOFILE(mission, folder.filePath(u"mission%1.mis"_s.arg(i)));
    }
}

/// Counts, as the system tells it, how often a mission of the folder is opened.
class OpenedMissions {
public:
    explicit OpenedMissions(const QDir &folder)
    {
        inotify_add_watch(m_events, qPrintable(folder.path()), IN_OPEN);
    }
    ~OpenedMissions() { close(m_events); }

    int Count() const
    {
        QByteArray events(1 << 20, 0);
        events.resize(qMax(read(m_events, events.data(), events.size()), ssize_t(0)));
        return int(events.count(".mis"));
    }

private:
    const int m_events = inotify_init1(IN_NONBLOCK);
};

struct Figures {
    double ProcessorTime;
    double LongestWait;
    int Opened;
};

/// From the click to the full list on the screen, and then the writing of the cache.
Figures List(const QDir &folder, int count)
{
    const OpenedMissions opened(folder);
    EventWatch watch;
    const std::clock_t start = std::clock();
    auto *manager = new frmMissionManager({{MissionType::Any, {}}, {MissionType::Ranking, {}}});
    manager->ShowMissionList(MissionType::Any);
    while (manager->findChild<MultiList *>(u"mlstMissions"_s)->Count() <= count)
        QApplication::processEvents();
    const auto settle = [] {
        QEventLoop loop;
        QTimer::singleShot(12, &loop, &QEventLoop::quit);
        loop.exec();
    };
    settle();
    manager->Unload();
    const double used = double(std::clock() - start) * 1000 / CLOCKS_PER_SEC;
    settle();
    return {used, double(watch.TakeLongest()), opened.Count()};
}

double Measure(const QDir &folder, int count, bool cached)
{
    std::vector<double> times;
    std::vector<double> waits;
    int opened = 0;
    for (int round = 0; round < Rounds; ++round) {
        if (!cached)
            QFile::remove(folder.filePath(u"rk_mission3.cache"_s));
        const Figures figures = List(folder, count);
        times.push_back(figures.ProcessorTime);
        waits.push_back(figures.LongestWait);
        opened = qMax(opened, figures.Opened);
    }
    std::printf("Manager: %d missions, %-14s processor %7.1f ms   longest wait %4.0f ms   files opened %d\n",
                count, cached ? "from the cache" : "all read", Bench::Median(times), Bench::Median(waits),
                opened);
    return Bench::Median(times);
}

std::pair<double, double> MeasureFolder(const TestHome &home, int count)
{
    const QDir folder(home.File(QString::number(count)));
    WriteMissions(folder, count);
    QFile::remove(AppInfo::SettingsFile());
    GlobalModule::DefaultMissionFolder = folder.path();
    const double read = Measure(folder, count, false);
    return {read, Measure(folder, count, true)};
}
} // namespace

int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const TestHome home;
    const QApplication application(argc, argv);
    const auto [read, cached] = MeasureFolder(home, 2000);
    const auto [readTwice, cachedTwice] = MeasureFolder(home, 4000);
    Bench::Print("Manager: 4,000 against 2,000, all read", readTwice, read);
    Bench::Print("Manager: 4,000 against 2,000, cached", cachedTwice, cached);
}
