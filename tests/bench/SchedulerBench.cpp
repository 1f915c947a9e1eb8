#include "../scheduler/Events.h"
#include "platform/SettingsFile.h"
#include "support/TestHome.h"

#include <QCoreApplication>
#include <QProcess>
#include <QThread>

#include <cstdio>
#include <ctime>

// What a scheduler with a hundred events costs while it waits, beside a main program that waits too.

namespace {
constexpr int Seconds = 30;

double ProcessorSeconds(const QProcess &program)
{
    clockid_t clock = 0;
    timespec used{};
    if (clock_getcpuclockid(pid_t(program.processId()), &clock) != 0 || clock_gettime(clock, &used) != 0)
        qFatal("%s has ended", qPrintable(program.program()));
    return double(used.tv_sec) + double(used.tv_nsec) / 1e9;
}

void Measure(const QString &name, const QStringList &arguments)
{
    QProcess program;
    program.start(AppInfo::ProgramPath(name), arguments);
    if (!program.waitForStarted())
        qFatal("%s does not start", qPrintable(name));
    QThread::sleep(5);
    const double before = ProcessorSeconds(program);
    QThread::sleep(Seconds);
    const double share = (ProcessorSeconds(program) - before) / Seconds;
    const double residentPages =
        ReadAll(u"/proc/%1/statm"_s.arg(program.processId())).split(' ').value(1).toDouble();
    std::printf("%-20s %.3f %% of a core   %.1f MB resident\n", qPrintable(name), share * 100,
                residentPages * 4096 / 1e6);
    program.kill();
    program.waitForFinished();
}
} // namespace

int main(int argc, char **argv)
{
    const QCoreApplication application(argc, argv);
    const TestHome home;
    qputenv("QT_QPA_PLATFORM", "offscreen");
    SettingsFile::Write(u"Application", u"Upgraded", u"3.0D"_s);
    for (int id = 1; id <= 100; ++id)
        StoreEvent(id, u"/bin/true"_s, u"START(shop.mis) CLOSE"_s, Dates::Today() + 2);
    Measure(u"RkSched3"_s, {u"MINIMIZE"_s});
    Measure(u"Rankora3"_s, {});
}
