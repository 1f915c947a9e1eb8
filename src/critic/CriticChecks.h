#pragma once

#include "missions/MissionChecks.h"

struct CriticMission;

/// What a critic mission must pass before it runs. The checks tidy the mission and ask the user
/// about what is doubtful; telling a refusal is the caller's part.
namespace CriticChecks {
using MissionChecks::Refusal;
using MissionChecks::Verdict;

/// Ends at the first problem. The domain has been checked before.
Verdict CheckInputs(CriticMission &mission, const QStringList &noiseWords);

/// Whether the file is there, and small enough or wanted all the same.
Verdict CheckPageFile(const QString &path);
Refusal InvalidPageName();
/// Nothing for an engine that can be used.
Verdict CheckEngineEnabled(const QString &engine);
Verdict CheckKeywordGiven(const CriticMission &mission);

// These offer to match the keyword as the engine does.
void CHECKFORPARTIAL(CriticMission &mission);
void CheckCaseSensitivity(CriticMission &mission);
} // namespace CriticChecks
