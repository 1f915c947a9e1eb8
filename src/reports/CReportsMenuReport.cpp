#include "reports/CReportsMenuReport.h"

#include "missions/ReportKind.h"
#include "missions/ReportNames.h"
#include "missions/ResultFiles.h"
#include "platform/BesideEvents.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"
#include "platform/TextFunctions.h"
#include "reports/ReportThemes.h"

using namespace Qt::StringLiterals;

namespace {

const QString ArchivedSummaries = u"ARCHIVE_S*.HTM"_s;

/// What the archives of one kind and day begin with.
QString ArchivePrefix(const QString &fileName)
{
    return fileName.section(u'-', 0, 0).toUpper();
}

/// The day in an archive's name; what is no number in it counts as 0.
double ArchiveDate(const QString &fileName)
{
    const auto number = [&](int start, int length) {
        return TextFunctions::LeadingInt(TextFunctions::Mid(fileName, start, length));
    };
    const QDate date = QDate(number(10, 4), 1, 1).addMonths(number(14, 2) - 1).addDays(number(16, 2) - 1);
    return Dates::FromDate(date);
}
} // namespace

CReportsMenuReport::CReportsMenuReport(const ReportMission &mission, const ResultsRun &run)
    : RankingReportWriter(mission, run, ReportThemes::Menu, u"Menu Report"_s)
{
}

void CReportsMenuReport::Prepare()
{
    const QStringList files = ResultFiles::OfMission(Record().OutputPath, Record().MissionID);
    m_archives = BesideEvents([&files] {
        Archives archives;
        for (const QString &name : files) {
            if (CommonProcs::MatchesPattern(name, ArchivedSummaries))
                archives.Summaries.append(name);
            if (ResultFiles::IsArchived(name))
                archives.OfKindAndDay[ArchivePrefix(name)].append(name);
        }
        return archives;
    });
}

std::optional<QString> CReportsMenuReport::ReplaceValue(const Node &node)
{
    const QString name = node.Name();
    if (name == "REPORTTITLE"_L1 || name == "MISSIONNAME"_L1)
        return ReportHtml::Text(Record().MissionName);
    if (name == "GLINTBOARDSLOCATION"_L1)
        return ReportHtml::Text(Record().txtGBDataStoreLocation);
    return {};
}

std::optional<bool> CReportsMenuReport::ListExists(const QString &name)
{
    if (name == "ARCHIVEDREPORTS"_L1)
        return !m_archives.Summaries.isEmpty();
    return {};
}

bool CReportsMenuReport::WriteList(const Node &list)
{
    const QString name = list.Name();
    if (name != "REPORTS"_L1 && name != "ARCHIVEDREPORTS"_L1)
        return false;
    if (list.ChildNodes.empty())
        return true;
    if (name == "REPORTS"_L1)
        WriteReports(list);
    else
        WriteArchivedReports(list);
    return true;
}

void CReportsMenuReport::WriteReports(const Node &list)
{
    int number = 0;
    for (const ReportSet &report : ReportSets) {
        if (IsCancelled() || Record().*report.Box != 1)
            continue;
        ReportContext row;
        row.Add("ItemValue"_L1, ++number);
        row.Add("ReportUrl"_L1,
                report.Kind == ReportKind::Detail
                    ? Run().Files().sDetailURL
                    : MissionModule::CREATEEXTRAREPORTNAME(report.FileWord, Record()),
                As::Address);
        row.Add("ReportName"_L1, CommonModule::GetLocalizedText(report.NameNumber, report.Name));
        row.Add("ReportDescription"_L1,
                CommonModule::GetLocalizedText(report.DescriptionNumber, report.Description), As::Html);

        Write(u"<!--Begin"_s + report.Block + u"-->"_s);
        WriteRow(list, row);
        Write(u"<!--End"_s + report.Block + u"-->"_s);
    }
}

void CReportsMenuReport::WriteArchivedReports(const Node &list)
{
    int number = 0;
    for (const QString &summary : m_archives.Summaries) {
        if (IsCancelled())
            return;
        ReportContext row;
        row.Add("ArchivedDate"_L1, Dates::Format(ArchiveDate(summary), u"Long Date"_s));
        row.Add("ItemValue"_L1, ++number);
        row.Add("ArchivedSummaryUrl"_L1, summary, As::Address);
        AddArchivedSiblings(summary, row);

        Write(u"<!--BeginArchiveReportCode-->"_s);
        WriteRow(list, row);
        Write(u"<!--EndArchiveReportCode-->"_s);
    }
}

void CReportsMenuReport::AddArchivedSiblings(const QString &summary, ReportContext &row) const
{
    const auto add = [&](QLatin1StringView name, const QString &letter, const QStringList &reports) {
        const QString prefix = ArchivePrefix(summary).replace("_S"_L1, QString(u'_' + letter));
        const QStringList files = m_archives.OfKindAndDay.value(prefix);
        for (const QString &report : reports) {
            const auto found = std::ranges::find_if(files, [&](const QString &file) {
                return CommonProcs::MatchesPattern(file, prefix + u'-' + report);
            });
            if (found != files.end()) {
                row.Add(name, *found, As::Address);
                return;
            }
        }
    };
    // The mission may have had other engines then.
    add("ArchivedDetailUrl"_L1, u"D"_s,
        {Run().Files().sDetailURL, MissionModule::CREATEDETAILFILENAME(Record(), u"*"_s)});
    add("ArchivedEngineSummaryUrl"_L1, u"E"_s,
        {MissionModule::CREATEEXTRAREPORTNAME(u"EngineSummary"_s, Record())});
    add("ArchivedLogUrl"_L1, u"L"_s, {MissionModule::CREATEEXTRAREPORTNAME(u"Log"_s, Record())});
}
