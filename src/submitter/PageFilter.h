#pragma once

#include <QString>

/// Which rows of a page list "Select Multiple" ticks. The settings keep the last choice.
struct PageFilter {
    enum Type { NeverSubmitted = 0, NotSince = 1, NotWithinDays = 2 };

    Type FilterType = NeverSubmitted;
    double SinceDate = 0;
    int WithinDays = 0;
    bool UnselectNoMatch = false;
    QString SelEngines; ///< separated by commas; none stands for all

    /// The last choice, but for its engines.
    static PageFilter Load();
    void Save() const;

    /// `lastSubmitted` is 0 for never.
    bool Matches(const QString &engine, double lastSubmitted) const;

private:
    double Cutoff() const;
};
