#pragma once

#include <QElapsedTimer>

#include <algorithm>
#include <cstdio>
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

template <class Ours, class Reference>
void Compare(const char *name, Ours &&ours, Reference &&reference, int rounds = 9)
{
    std::vector<double> ourTimes;
    std::vector<double> referenceTimes;
    for (int i = 0; i < rounds; ++i) {
        ourTimes.push_back(Milliseconds(ours));
        referenceTimes.push_back(Milliseconds(reference));
    }
    Print(name, Median(ourTimes), Median(referenceTimes));
}
} // namespace Bench
