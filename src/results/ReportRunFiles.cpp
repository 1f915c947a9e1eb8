#include "results/ReportRunFiles.h"

#include "missions/ReportNames.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;

ReportRunFiles::ReportRunFiles(const MissionDataType &mission)
    : sReportPath(mission.OutputPath)
{
    const auto dataFile = [&](const QString &kind) {
        return CommonProcs::PathJoin(sReportPath, u"%1-%2.dat"_s.arg(kind).arg(mission.MissionID));
    };
    sMenuFileName = CommonProcs::PathJoin(sReportPath, MissionModule::CREATEMENUFILENAME(mission.MissionID));
    if (!mission.PickedEngines.isEmpty())
        sDetailURL = MissionModule::CREATEDETAILFILENAME(
            mission, CommonProcs::MakeSafeName(mission.PickedEngines.first()));
    HistoryFile = dataFile(u"History3"_s);
    LastRunFile = dataFile(u"LastRun3"_s);
    PreviousDayFile = dataFile(u"PreviousDay3"_s);
    OldHistoryFile = dataFile(u"History"_s);
    OldLastRunFile = dataFile(u"LastRun"_s);
    OldPreviousDayFile = dataFile(u"PreviousDay"_s);
}
