#pragma once

#include <QString>

/// When pages were last submitted to an engine, as the submitter has recorded it.
namespace SubmissionHistory {

struct Submission {
    double Date = 0; ///< 0: never
    bool IsEngineKnown = false; ///< the submitter can submit to the engine

    QString Text() const;
};

/// `formerEngine` is the name that the engine had before; `url` can be a domain.
Submission Last(const QString &engine, const QString &formerEngine, const QString &url);
} // namespace SubmissionHistory
