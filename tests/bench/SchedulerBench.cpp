#include "../scheduler/Events.h"
#include "bench/WatchedProgram.h"
#include "platform/SettingsFile.h"
#include "support/TestHome.h"

#include <QCoreApplication>
#include <QThread>

#include <cstdio>

// What a scheduler with a hundred events costs while it waits, beside a main program that waits too.

namespace {
constexpr int SettlingSeconds = 35; ///< the threads that Qt used at the start end after thirty
constexpr int Seconds = 60;

void Measure(const char *title, const QString &name, const QStringList &arguments = {})
{
    const WatchedProgram program(name, arguments);
    QThread::sleep(SettlingSeconds);
    const double before = program.ProcessorMilliseconds();
    QThread::sleep(Seconds);
    const double share = (program.ProcessorMilliseconds() - before) / (Seconds * 1000);
    std::printf("%-24s %.3f %% of a core   %.1f MB resident\n", title, share * 100,
                program.Megabytes("VmRSS"));
}
} // namespace

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const TestHome home;
    SettingsFile::Write(u"Application", u"Upgraded", u"3.0D"_s);
    for (int id = 1; id <= 100; ++id)
        StoreEvent(id, u"/bin/true"_s, u"START(shop.mis) CLOSE"_s, Dates::Today() + 2);
    Measure("Scheduler, minimised", u"RkSched3"_s, {u"MINIMIZE"_s});
    Measure("Scheduler, in sight", u"RkSched3"_s);
    const WatchedProgram mainProgram(u"Rankora3"_s);
    QThread::sleep(5);
    std::printf("%-24s %.1f MB resident\n", "Main program", mainProgram.Megabytes("VmRSS"));
}
