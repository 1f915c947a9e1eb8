#pragma once

#include "missions/MissionFile.h"
#include "support/SampleEngine.h"

/// A mission with all reports about the sample engine's tea shop, which does not rank for bicycles.
inline MissionDataType TeaMission(const QString &resultsFolder, const QStringList &engines)
{
    using namespace Qt::StringLiterals;
    MissionDataType mission = MissionModule::EmptyMissionRecord();
    mission.MissionID = 7;
    mission.MissionName = u"Tea & Cake"_s;
    mission.DomainName = SampleEngine::Domain();
    mission.CompetitorDomains = SampleEngine::CompetitorDomains().first();
    mission.SearchKeywords = u"green tea\r\nbicycles"_s;
    mission.SearchKeywordsCheck = 1;
    mission.PickedEngines = engines;
    mission.OutputPath = resultsFolder;
    mission.chkArchiveFiles = 2;
    mission.TemplateTheme = u"3"_s; // else it is the one that was saved last
    return mission;
}
