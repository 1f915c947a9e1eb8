// The main program as a whole: its first window, and a run without a screen.

#include "bench/Bench.h"
#include "bench/WatchedProgram.h"
#include "platform/SettingsFile.h"
#include "support/TestHome.h"

#include <QCoreApplication>
#include <QRegularExpression>
#include <QThread>

using namespace Qt::StringLiterals;

namespace {
/// The window is drawn when the program comes to rest. Answers with the time at which it did.
double WaitForRest(const WatchedProgram &program, const QElapsedTimer &sinceStart)
{
    constexpr qint64 RestMs = 500;
    constexpr double WorkMs = 2; // a blinking cursor takes less
    qint64 lastWork = 0;
    for (double used = 0; sinceStart.elapsed() < lastWork + RestMs; QThread::msleep(2)) {
        if (const double now = program.ProcessorMilliseconds(); now > used + WorkMs) {
            used = now;
            lastWork = sinceStart.elapsed();
        }
    }
    return double(lastWork);
}

void MeasureFirstWindow()
{
    SettingsFile::Write(u"Application", u"Upgraded", u"3.0D"_s);
    std::vector<double> times;
    std::vector<double> processorTimes;
    std::vector<double> megabytes;
    for (int round = 0; round < 9; ++round) {
        QElapsedTimer timer;
        timer.start();
        const WatchedProgram program(u"Rankora3"_s);
        times.push_back(WaitForRest(program, timer));
        processorTimes.push_back(program.ProcessorMilliseconds());
        megabytes.push_back(program.Megabytes("VmHWM"));
    }
    Bench::Print("First window (reference: 0.3 s)", Bench::Median(times), 300);
    Bench::Print("    processor time", Bench::Median(processorTimes), 300);
    std::printf("    at most %.1f MB resident (reference: 70 MB)\n", Bench::Median(megabytes));
}

/// Nothing when it fails.
QString Perf(const QStringList &arguments)
{
    QProcess perf;
    perf.start(u"perf"_s, arguments);
    const bool done = perf.waitForFinished(-1) && perf.exitCode() == 0;
    return done ? QString::fromUtf8(perf.readAllStandardOutput()) : QString();
}

/// The library that the main program was in at each look during a sample run.
QStringList SampledLibraries(const QString &file)
{
    if (Perf({u"record"_s, u"-e"_s, u"cpu-clock"_s, u"-o"_s, file, AppInfo::ProgramPath(u"SampleRun"_s)})
            .isEmpty())
        return {};
    return Perf({u"script"_s, u"-i"_s, file, u"--comms=Rankora3"_s, u"--fields=ip,dso"_s})
        .split(u'\n', Qt::SkipEmptyParts);
}

/// The sample is a short run, in which whatever the windows cost at the start weighs most.
void MeasureRunWithoutScreen(const TestHome &home)
{
    QStringList libraries;
    for (int round = 0; round < 5; ++round)
        libraries += SampledLibraries(home.File(u"perf.data"_s));
    if (libraries.isEmpty()) {
        std::puts("Run without a screen: not measured. It takes perf, and a sample run that succeeds.");
        return;
    }
    const QRegularExpression drawing(u"libQt6Gui|libharfbuzz|libfreetype|libfontconfig"_s);
    std::printf("Run without a screen: %.1f %% in the libraries of fonts and drawing (reference: 5 %%)\n",
                100.0 * double(libraries.filter(drawing).size()) / double(libraries.size()));
}
} // namespace

int main(int argc, char *argv[])
{
    const TestHome home;
    const QCoreApplication application(argc, argv);
    MeasureFirstWindow();
    MeasureRunWithoutScreen(home);
}
