#include "reports/CReportsMenuReport.h"

#include "missions/ReportNames.h"
#include "platform/BesideEvents.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"
#include "platform/TextFunctions.h"
#include "reports/ReportThemes.h"

using namespace Qt::StringLiterals;

namespace {

struct MenuEntry {
    int MissionDataType::*Box;
    QString FileWord; ///< of the report's file
    QString Marker; ///< by which an upload cuts the entry out
    int NameNumber; ///< of the localised text; 0: it is always the same
    QString Name;
    int DescriptionNumber;
    QString Description;
};

const QList<MenuEntry> MenuEntries = {
    {&MissionDataType::chkConcise, u"EngineSummary"_s, u"EngineSummary"_s, 9305, u"Engine Summary Report"_s,
     9306,
     u"View your rankings at a glance grouped by search engine.  Great for when you wish to focus on a particular engine."_s},
    {&MissionDataType::chkKeywordSummary, u"KeywordSummary"_s, u"KeywordSummary"_s, 0,
     u"Keyword Summary Report"_s, 0,
     u"View your rankings grouped by keyword and quickly see your total keyword visibility."_s},
    {&MissionDataType::chkSummary, u"Summary"_s, u"Summary"_s, 9307, u"Summary Description Report"_s, 9308,
     u"Displays what your <I>summary description</I> listings look like on each Engine.  Make sure they look good to get the best response."_s},
    {&MissionDataType::chkDetail,
     {},
     u"Detail"_s,
     9309,
     u"Detail Report"_s,
     9310,
     u"Shows exactly what is positioned above and below you.  Analyze these pages to see what you could do to beat your competition."_s},
    {&MissionDataType::chkAlert, u"Alert"_s, u"Alert"_s, 9311, u"Alert! Report"_s, 9312,
     u"Alerts you to places where you've declined in rank or have been dropped entirely!  Once your rankings are good, make sure they stay that way."_s},
    {&MissionDataType::chkTrend, u"Trend"_s, u"Trend"_s, 9313, u"Trend Report"_s, 9314,
     u"Shows a summary of your rank statistics over time by Engine and keyword.  This guide will help you meet your long-term goals for each Engine and keyword."_s},
    {&MissionDataType::chkCompetitive, u"Comp"_s, u"Competitive"_s, 9315, u"Competitive Analysis Report"_s,
     9316, u"Compare your keyword position against one or more competing Web sites."_s},
    {&MissionDataType::chkPageKeyword, u"PageKey"_s, u"PageKeyword"_s, 9317, u"Page & Keyword Report"_s, 9318,
     u"View the effectiveness of each page on your Web site where a ranking was found. That way you know which pages you should leave alone and which pages you should improve."_s},
    {&MissionDataType::chkLog, u"Log"_s, u"Log"_s, 9611, u"Log Report"_s, 9319,
     u"Records the last Mission statistics and includes the complete <I>unmodified</I> results from the search engines."_s},
    {&MissionDataType::chkURLVer, u"URLVer"_s, u"UrlVerification"_s, 9320,
     u"URL Submission Verification Report"_s, 9321,
     u"Make sure all of your Web pages get submitted, indexed, and stay that way!"_s},
};

const QString ArchivedSummaries = u"ARCHIVE_S*.HTM"_s;
const QString ArchivedReports = u"ARCHIVE_*.HTM"_s;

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
    m_archives = BesideEvents([folder = Record().OutputPath] { return ArchivesIn(folder); });
}

/// After a year the folder holds so many files that it is listed only once.
CReportsMenuReport::Archives CReportsMenuReport::ArchivesIn(const QString &folder)
{
    Archives archives;
    for (const QString &name : CommonProcs::FileNames(folder, ArchivedReports)) {
        if (CommonProcs::MatchesPattern(name, ArchivedSummaries))
            archives.Summaries.append(name);
        archives.OfKindAndDay[ArchivePrefix(name)].append(name);
    }
    return archives;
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
    for (const MenuEntry &entry : MenuEntries) {
        if (IsCancelled() || Record().*entry.Box != 1)
            continue;
        ReportContext row;
        row.Add("ItemValue"_L1, ++number);
        row.Add("ReportUrl"_L1,
                entry.FileWord.isEmpty() ? Run().Files().sDetailURL
                                         : MissionModule::CREATEEXTRAREPORTNAME(entry.FileWord, Record()),
                As::Address);
        row.Add("ReportName"_L1, CommonModule::GetLocalizedText(entry.NameNumber, entry.Name));
        row.Add("ReportDescription"_L1,
                CommonModule::GetLocalizedText(entry.DescriptionNumber, entry.Description), As::Html);

        Write(u"<!--Begin"_s + entry.Marker + u"ReportCode-->"_s);
        WriteRow(list, row);
        Write(u"<!--End"_s + entry.Marker + u"ReportCode-->"_s);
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
