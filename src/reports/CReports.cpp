#include "reports/CReports.h"

#include "core/CFile.h"
#include "core/EngineDefinition.h"
#include "missions/ReportNames.h"
#include "missions/ResultFiles.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "platform/FolderNames.h"
#include "platform/TextFunctions.h"
#include "reports/CReportsAlertReport.h"
#include "reports/CReportsCompetitiveReport.h"
#include "reports/CReportsEngineSummaryReport.h"
#include "reports/CReportsKeywordSummaryReport.h"
#include "reports/CReportsMenuReport.h"
#include "reports/CReportsPageAndKeywordReport.h"
#include "reports/CReportsSummaryDetailReport.h"
#include "reports/CReportsTemplateMgr.h"
#include "reports/CReportsTrendReport.h"
#include "reports/CReportsUrlVerificationReport.h"

#include <QScopeGuard>

using namespace Qt::StringLiterals;

namespace {
void RemoveAt(QStringList &list, qsizetype index)
{
    if (index < list.size())
        list.removeAt(index);
}
} // namespace

CReports::CReports(ReportMission &mission)
    : m_mission(mission)
    , m_run(mission)
{
}

/// Does one step of the run; False when it fails.
template <class Work> bool CReports::Step(const QString &name, Work work)
{
    const FailSafe::Procedure procedure(u"CReports"_s, name);
    try {
        return work();
    } catch (const std::exception &error) {
        FailSafe::ReportError(error);
        m_problems << u"The reports were not finished. "_s + QString::fromUtf8(error.what());
        return false;
    }
}

void CReports::Cancel()
{
    m_run.Cancel();
    if (m_writer)
        m_writer->Cancel();
}

bool CReports::Init()
{
    return Step(u"Init"_s, [this] {
        FolderNames::GetToKnow(m_mission.Record().OutputPath);
        m_run.UpgradeDataFiles();
        PruneEngines();
        m_commonInfo = std::make_shared<CReportsCommonInfo>(&m_mission, Files().sDetailURL);
        const MissionDataType &record = m_mission.Record();
        CommonProcs::CreateFolderPath(record.OutputPath);
        // Not every run leaves a history. If only empty, this file tells whose the reports are.
        if (const QString &lastRun = Files().LastRunFile; !CommonProcs::FileExists(lastRun))
            CFile().OpenFile(lastRun, CFile::WriteText);
        CReportsTemplateMgr::CopyDependencyFiles(record.OutputPath, record.TemplateTheme);
        return true;
    });
}

void CReports::PruneEngines()
{
    const EngineDefinition definitions;
    const QString engines =
        definitions.Text(u"EngineList@Opal300") + u',' + definitions.Text(u"EngineList@Opal300Alternate");
    // Without definitions nothing can be said about any engine.
    if (engines == ","_L1)
        return;
    const QString ownEngine = EngineDefinition::OwnEngineName();

    MissionDataType &record = m_mission.Record();
    for (qsizetype i = record.PickedEngines.size() - 1; i >= 0; --i) {
        const QString engine = record.PickedEngines.at(i);
        if (engines.contains(engine, Qt::CaseInsensitive)
            || (!ownEngine.isEmpty() && TextFunctions::SameText(engine, ownEngine)))
            continue;
        RemoveAt(record.PickedEngines, i);
        RemoveAt(record.OldEngineName, i);
        RemoveAt(record.PickedEnginesDetailError, i);
    }
}

void CReports::WriteReport(ReportWriter &writer, const QString &fileName)
{
    writer.FileName = CommonProcs::PathJoin(Files().sReportPath, fileName);
    writer.CommonInfo = m_commonInfo;
    m_writer = &writer;
    const auto done = qScopeGuard([this] { m_writer = nullptr; });
    if (writer.Create() || m_run.IsCancelled())
        return;
    m_problems << u"The report \"%1\" could not be written."_s.arg(fileName);
    m_hasUnwritten = true;
}

template <class Report> bool CReports::WriteRunReport(const QString &kind)
{
    Report report(m_mission, m_run);
    WriteReport(report, MissionModule::CREATEEXTRAREPORTNAME(kind, m_mission.Record()));
    m_mission.ReportStepDone(1);
    return !m_run.IsCancelled();
}

bool CReports::GetPreviousData()
{
    return Step(u"GetPreviousData"_s, [this] {
        m_run.GetPreviousData();
        return true;
    });
}

bool CReports::CreateSummaryDetailReports()
{
    return Step(u"CreateSummaryDetailReports"_s, [this] {
        const auto writeDetail = [this](int engineIndex) {
            const MissionDataType &record = m_mission.Record();
            if (record.chkDetail != 1)
                return;
            const QString packName = CommonProcs::MakeSafeName(record.PickedEngines.at(engineIndex));
            CReportsDetailReport report(m_mission, m_run, engineIndex);
            WriteReport(report, MissionModule::CREATEDETAILFILENAME(record, packName));
        };
        if (!m_run.ExtractMatches(writeDetail))
            return false;
        RemoveStaleDetailReports();
        if (m_mission.Record().chkSummary != 1)
            return !m_run.IsCancelled();
        return WriteRunReport<CReportsSummaryReport>(u"Summary"_s);
    });
}

void CReports::RemoveStaleDetailReports() const
{
    const MissionDataType &record = m_mission.Record();
    QStringList current;
    if (record.chkDetail == 1) {
        for (const QString &engine : record.PickedEngines)
            current.append(MissionModule::CREATEDETAILFILENAME(record, CommonProcs::MakeSafeName(engine)));
    }
    for (const QString &report : ResultFiles::OfMission(record.OutputPath, record.MissionID)) {
        if (report.startsWith("Detail-"_L1) && !current.contains(report, Qt::CaseInsensitive))
            CommonModule::RemoveFile(CommonProcs::PathJoin(record.OutputPath, report), true);
    }
}

bool CReports::CreateEngineSummaryReport()
{
    return Step(u"CreateEngineSummaryReport"_s, [this] {
        if (!m_run.CreateResults())
            return false;
        return WriteRunReport<CReportsEngineSummaryReport>(u"EngineSummary"_s);
    });
}

bool CReports::CreateCompetitiveAnalysisReport()
{
    return Step(u"CreateCompetitiveAnalysisReport"_s,
                [this] { return WriteRunReport<CReportsCompetitiveReport>(u"Comp"_s); });
}

bool CReports::CreatePageAndKeywordReport()
{
    return Step(u"CreatePageAndKeywordReport"_s,
                [this] { return WriteRunReport<CReportsPageAndKeywordReport>(u"PageKey"_s); });
}

bool CReports::CreateKeywordSummaryReport()
{
    return Step(u"CreateKeywordSummaryReport"_s,
                [this] { return WriteRunReport<CReportsKeywordSummaryReport>(u"KeywordSummary"_s); });
}

bool CReports::CreateAlertReport()
{
    return Step(u"CreateAlertReport"_s, [this] { return WriteRunReport<CReportsAlertReport>(u"Alert"_s); });
}

bool CReports::SaveHistory()
{
    return Step(u"SaveHistory"_s, [this] {
        m_problems += m_run.SaveHistory();
        return !m_run.IsCancelled();
    });
}

bool CReports::CreateTrendReport()
{
    return Step(u"CreateTrendReport"_s, [this] { return WriteRunReport<CReportsTrendReport>(u"Trend"_s); });
}

bool CReports::CreateURLVerificationReport()
{
    return Step(u"CreateURLVerificationReport"_s,
                [this] { return WriteRunReport<CReportsUrlVerificationReport>(u"URLVer"_s); });
}

bool CReports::CreateMenuFile()
{
    return Step(u"CreateMenuFile"_s, [this] { return WriteRunReport<CReportsMenuReport>(u"Menu"_s); });
}
