#include "submitter/CReportsSubmitterMenuReport.h"

#include "missions/SubmitReportMarkers.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "reports/ReportThemes.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
constexpr QLatin1StringView ArchivedReports("ARCHIVEDREPORTS");
} // namespace

CReportsSubmitterMenuReport::CReportsSubmitterMenuReport(const SubmitterMission &mission)
    : SubmitterReportWriter(mission, ReportThemes::SubmitterMenu, u"Submitter Menu Report"_s)
    , m_archived(m_files.Existing(SubmitResultFiles::ArchivedReports))
{
    FileName = m_files.GetSubmitResultsPagePath();
    std::ranges::sort(m_archived, std::greater(), SubmitResultFiles::ArchivedDate);
}

std::optional<QString> CReportsSubmitterMenuReport::ReplaceValue(const Node &node)
{
    if (node.Name() != "CURRENTREPORTURL"_L1)
        return {};
    const QString report = m_files.GetSubmitResultFilename(SubmitResultFiles::Report);
    return CommonProcs::FileExists(report) ? CommonProcs::GetFileName(report) : QString();
}

std::optional<bool> CReportsSubmitterMenuReport::ListExists(const QString &name)
{
    return name == ArchivedReports ? std::optional(!m_archived.isEmpty()) : std::nullopt;
}

bool CReportsSubmitterMenuReport::WriteList(const Node &list)
{
    if (list.Name() != ArchivedReports)
        return false;
    if (m_archived.isEmpty())
        return true;

    const auto writeLine = [this](const QString &marker) { Write("\r\n"_L1 + marker + "\r\n"_L1); };
    writeLine(SubmitReportMarkers::ArchiveLinks);
    int number = 0;
    for (const QString &report : std::as_const(m_archived)) {
        const double date = SubmitResultFiles::ArchivedDate(report);
        ReportContext row;
        row.Add("ItemValue"_L1, ++number);
        row.Add("ArchivedDate"_L1,
                QString(Dates::Format(date, u"Long Date"_s) + u' ' + Dates::Format(date, u"Long Time"_s)));
        row.Add("ArchivedReportUrl"_L1, CommonProcs::GetFileName(report), As::Address);
        WriteRow(list, row);
    }
    writeLine(SubmitReportMarkers::ArchiveLinksEnd);
    return true;
}
