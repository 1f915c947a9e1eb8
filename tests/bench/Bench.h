#pragma once

#include <QElapsedTimer>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <vector>

/// Measures our way and a reference's by turns and prints the medians, in milliseconds.
namespace Bench {
template <class Work> double Milliseconds(Work &&work)
{
    QElapsedTimer timer;
    timer.start();
    work();
    return double(timer.nsecsElapsed()) / 1e6;
}

/// Of this process: on a busy machine long work is interrupted more often than short.
template <class Work> double ProcessorMilliseconds(Work &&work)
{
    const std::clock_t start = std::clock();
    work();
    return 1000.0 * double(std::clock() - start) / CLOCKS_PER_SEC;
}

inline double Median(std::vector<double> values)
{
    std::sort(values.begin(), values.end());
    return values.at(values.size() / 2);
}

inline void Print(const char *name, double ours, double reference)
{
    std::printf("%-40s ours %9.2f ms   reference %9.2f ms   ratio %.2f\n", name, ours, reference,
                ours / reference);
}

/// Prints two lines: by the clock, and by processor time.
template <class Ours, class Reference>
void Compare(const char *name, Ours &&ours, Reference &&reference, int rounds = 9)
{
    struct Times {
        std::vector<double> Clock;
        std::vector<double> Processor;
    };
    const auto measure = [](Times &times, auto &work) {
        times.Processor.push_back(ProcessorMilliseconds([&] { times.Clock.push_back(Milliseconds(work)); }));
    };
    Times ourTimes;
    Times referenceTimes;
    for (int i = 0; i < rounds; ++i) {
        measure(ourTimes, ours);
        measure(referenceTimes, reference);
    }
    Print(name, Median(ourTimes.Clock), Median(referenceTimes.Clock));
    Print("    processor time", Median(ourTimes.Processor), Median(referenceTimes.Processor));
}
} // namespace Bench
