#pragma once

#include "analysis/modDeepSearch.h"
#include "missions/MissionChecks.h"

/// What is settled with the user before the top pages of a mission's searches are analysed.
namespace DeepSearchPreparation {
/// Answers in `settled` when there is an export to write. Asks what becomes of an older one, and
/// offers to put the keywords in quotes or to take them out.
MissionChecks::Verdict PrepareDeepSearchExport(MissionChecks::Draft &draft,
                                               std::optional<modDeepSearch::Choices> &settled);
/// Whether an earlier run has left the top pages of the mission's first search.
bool HasTopPages(const MissionDataType &mission);
} // namespace DeepSearchPreparation
