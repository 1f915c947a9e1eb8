#pragma once

#include "engines/EngineClass.h"

/// Failed searches in plain words, the same for the reports and for the run's outcome.
namespace SearchFailures {
/// "3 of 8 searches failed."
QString Count(qsizetype failed, qsizetype all);

/// The searches that one engine failed for one reason.
struct Group {
    QString Engine;
    QString Reason; ///< a sentence
    QList<SearchJob> Searches;
};
QList<Group> Grouped(const QList<SearchJob> &failed);
/// The count, and each engine's reasons.
QString Summary(const QList<SearchJob> &failed, qsizetype all);
} // namespace SearchFailures
