#include "../reportstore/SampleStore.h"
#include "Bench.h"
#include "platform/AppInfo.h"
#include "support/TestHome.h"

#include <QCoreApplication>

#include <sys/resource.h>

using namespace Qt::StringLiterals;

namespace {
/// Shaped like a ranking mission's.
SampleExport Rankings(int rows)
{
    SampleExport exported{.Columns = {}, .Buckets = {{"2026-3-5", {}}}};
    for (int i = 1; i <= 11; ++i)
        exported.Columns << QString::asprintf("D%d,%d,%d,g%d,,c%d,,%s", i, i, i, i, i,
                                              i > 7 ? "Number" : "String")
                                .toLatin1();
    for (int i = 0; i < rows; ++i)
        exported.Buckets[0].Rows << QString::asprintf(
                                        R"("3/5/2026 2:07:09 PM","Engine %d","green tea %d",)"
                                        R"("shop.example/tea/%d.html","False","False","YES",%d,%d,%d,30)",
                                        i % 7, i / 7, i, i % 30, i % 28, i % 3)
                                        .toLatin1();
    return exported;
}

double ChildrensMilliseconds()
{
    rusage used{};
    getrusage(RUSAGE_CHILDREN, &used);
    return 1e3 * double(used.ru_utime.tv_sec + used.ru_stime.tv_sec)
        + 1e-3 * double(used.ru_utime.tv_usec + used.ru_stime.tv_usec);
}

struct Cost {
    double Milliseconds; ///< of the processor
    long Kilobytes;
};

Cost Measure(const QString &program, const QStringList &arguments)
{
    const double before = ChildrensMilliseconds();
    QProcess process;
    process.start(program, arguments);
    long peak = 0;
    while (process.state() != QProcess::NotRunning && !process.waitForFinished(5)) {
        const QString status = QString::fromLatin1(ReadAll(u"/proc/%1/status"_s.arg(process.processId())));
        peak = std::max(peak, status.section(u"VmHWM:"_s, 1).section(u"kB"_s, 0, 0).toLong());
    }
    if (process.error() != QProcess::Timedout || process.exitCode() != 0)
        qFatal("%s failed: %s", qPrintable(program), process.readAllStandardError().constData());
    return {ChildrensMilliseconds() - before, peak};
}

Cost Load(const SampleStore &store)
{
    return Measure(AppInfo::ProgramPath(u"lldbManager_DataLoader"_s), {store.Path + u", P1_Top_cfg.ini"_s});
}
} // namespace

int main(int argc, char *argv[])
{
    const QCoreApplication application(argc, argv);
    const TestHome home;
    const SampleExport exported = Rankings(200'000);
    std::vector<double> ours;
    std::vector<double> reference;
    for (int round = 0; round < 5; ++round) {
        const SampleStore store;
        exported.WriteTo(store.Result());
        reference.push_back(
            Measure(u"sqlite3"_s,
                    {store.File(u"plain.db"_s),
                     u"CREATE TABLE t (a, b, c, d, e, f, g, h REAL, i REAL, j REAL, k REAL)"_s,
                     u".import --csv --skip 1 \"%1\" t"_s.arg(store.Result(exported.Name("data1.csv")))})
                .Milliseconds);
        ours.push_back(Load(store).Milliseconds);
    }
    Bench::Print("load 200,000 rows (sqlite3 .import)", Bench::Median(ours), Bench::Median(reference));

    for (const int rows : {50'000, 800'000}) {
        const SampleStore store;
        Rankings(rows).WriteTo(store.Result());
        std::printf("memory of the loader, %7d rows       %ld kB\n", rows, Load(store).Kilobytes);
    }
}
