#pragma once

#include <QList>
#include <QString>

struct MissionDataType;

/// One search that a mission asks for.
struct PlannedSearch {
    QString Keyword;
    QString Url; ///< an address, or the quoted domain of a domain search
    QString UniqueText; ///< by which the engine's results are searched for the address
    bool IsDomainSearch = false;
};

/// All searches of a mission with one of its engines.
struct EnginePlan {
    QString EngineName;
    QString PackName;
    QList<PlannedSearch> Searches;
    int KeywordCount = 0;
};

/// The searches of a mission, engine after engine. Disabled engines have none.
QList<EnginePlan> PlanSearches(const MissionDataType &mission);
