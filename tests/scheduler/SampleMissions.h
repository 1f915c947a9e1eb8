#pragma once

#include "missions/MissionFile.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"
#include "platform/SettingsFile.h"
#include "support/SampleEngine.h"
#include "support/WebServer.h"

#include <QDir>

using namespace Qt::StringLiterals;

/// An engine that the real main program knows, and ranking missions that ask it.
class SampleMissions {
public:
    SampleMissions()
    {
        m_server.Answer(u"*"_s,
                        [this](const WebRequest &request) { return m_engine.Answer(request.Target); });
        KeyedDataFile definitions;
        definitions.Load(CommonProcs::PathJoin(AppInfo::ShippedDataFolder(), AppInfo::EngineStoreFileName()));
        SampleEngine::AddDefinition(definitions, m_server.Url());
        definitions.Save(AppInfo::InProgramFolder(AppInfo::EngineStoreFileName()));
        SettingsFile::Write(u"Application", u"Upgraded", u"3.0D"_s);
    }

    void Write(const QString &path)
    {
        MissionDataType mission = MissionModule::EmptyMissionRecord();
        mission.MissionID = ++m_count;
        mission.MissionName = CommonProcs::RemoveExtension(CommonProcs::GetFileName(path));
        mission.DomainName = SampleEngine::Domain();
        mission.SearchKeywords = SampleEngine::Keywords().first();
        mission.SearchKeywordsCheck = 1;
        mission.PickedEngines = {u"Test Engine"_s};
        mission.OutputPath = AppInfo::InProgramFolder(u"reports/"_s + mission.MissionName);
        if (!QDir().mkpath(CommonProcs::GetFolder(path)) || !MissionModule::WRITEMISSIONTOFILE(mission, path))
            qFatal("Cannot write %s", qPrintable(path));
    }

private:
    SampleEngine m_engine;
    WebServer m_server;
    int m_count = 0;
};
