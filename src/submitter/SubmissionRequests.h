#pragma once

#include "engines/EngineClass.h"

struct CSubmitterRecord;
struct SubmitterMission;

/// What is sent to an engine.
namespace SubmissionRequests {
/// A job with the engine's settings.
SearchJob MakeJob(const CSubmitterRecord &record);

/// Gives the job the address of its next request: the engine's form, a file that a page includes,
/// or the submission. After a failure it begins with the cookies that it had before.
void PrepareRequest(EngineClass &job, const SubmitterMission &mission);

/// The pattern with the job's page and the mission's data in it.
QString BuildSubmissionString(const QString &pattern, const EngineClass &job,
                              const SubmitterMission &mission);
/// A value as it stands in the job's requests.
QString Encoded(const QString &value, const EngineClass &job);
} // namespace SubmissionRequests
