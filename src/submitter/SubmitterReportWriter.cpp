#include "submitter/SubmitterReportWriter.h"

#include "platform/CommonModule.h"
#include "platform/DateValue.h"
#include "reports/CReportsTemplateMgr.h"
#include "submitter/SubmitterMission.h"

using namespace Qt::StringLiterals;

SubmitterReportWriter::SubmitterReportWriter(const SubmitterMission &mission, int templateKind,
                                             const QString &reportName)
    : ReportWriter(templateKind, reportName)
    , m_mission(mission)
    , m_files(mission)
{
    MissionDataType heading;
    heading.MissionName =
        CommonModule::GetLocalizedText(12047, u"Submission Results for %1"_s, {{u"%1"_s, mission.Domain}});
    heading.DomainName = mission.Domain;
    heading.LastRunDate = Dates::Now();
    heading.OutputPath = mission.OutputPath;
    heading.CompanyLogo = mission.CompanyLogo;
    heading.CompanyName = mission.CompanyName;
    heading.CompanyWebSite = mission.CompanyWebsite;
    heading.SuppressRankora = mission.HideRankora;
    CommonInfo = std::make_shared<CReportsCommonInfo>(heading);
    TemplateTheme = mission.TemplateTheme;
}

void SubmitterReportWriter::WriteBeginning(const QString &templateChoice)
{
    CReportsTemplateMgr::CopyDependencyFiles(m_mission.OutputPath, TemplateTheme, templateChoice);
}
