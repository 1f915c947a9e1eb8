#pragma once

#include "engines/EngineClass.h"
#include "ranking/SearchPlan.h"

#include <QHash>

#include <functional>

struct MissionDataType;

/// Makes search jobs that carry everything the steps of a run need of the engine's
/// definition. The definition is read once an engine, not once a search.
class SearchJobBuilder {
public:
    /// The engine's position in the mission's list of engines, from 1; 0 without one.
    using EngineId = std::function<int(const QString &engineName)>;

    SearchJobBuilder(const MissionDataType &mission, const EngineId &engineId,
                     RunPurpose purpose = RunPurpose::Reports);

    /// Every engine's first search, then every engine's second one, and so on, so that no
    /// engine is asked for long without a break.
    SearchJobs MakeSearches(const QList<EnginePlan> &plans);
    /// A search of the run; `termIndex` counts the engine's searches from 0.
    SearchJob MakeSearch(const EnginePlan &plan, const PlannedSearch &search, int termIndex);
    /// Fetch the search pages whose forms tell how their engines are searched, each once.
    SearchJobs MakeSearchPageJobs() const;

private:
    /// What the jobs of one engine have in common.
    struct EngineSetUp {
        EngineSettings Settings;
        QString EngineName;
        QString PackName;
        QString AcceptLanguage;
        int ListIndex = 0;
        int NumMatches = 0;
        bool NoUrlQuotes = false;
        bool ParsePattern = false;
        bool PatternRun = false; ///< with the retries that the definition gives the search page
        bool PostForm = false;
    };
    SearchJob NewJob(const QString &engineName, const QString &packName) const;
    SearchJob MakeSearchPageJob(const QString &engineName, int number) const;
    const EngineSetUp &SetUpOf(const EnginePlan &plan, bool urlSearch);
    EngineSetUp ReadDefinition(const EnginePlan &plan, bool urlSearch) const;

    const MissionDataType &m_mission;
    EngineId m_engineId;
    RunPurpose m_purpose;
    QHash<QString, EngineSetUp> m_setUps;
    QHash<QString, std::shared_ptr<CCookies>> m_jars; ///< one for each engine
};
