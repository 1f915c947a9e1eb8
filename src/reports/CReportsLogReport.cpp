#include "reports/CReportsLogReport.h"

#include "core/CCompanyInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/SettingsFile.h"
#include "platform/TextFunctions.h"
#include "reports/ReportThemes.h"

using namespace Qt::StringLiterals;

CReportsLogReport::CReportsLogReport(const ReportMission &mission, const ResultsRun &run)
    : RankingReportWriter(mission, run, ReportThemes::Log,
                          CommonModule::GetLocalizedText(9611, u"Log Report"_s))
{
}

QString CReportsLogReport::CreateRKErrorURL(const QString &line)
{
    const QString page =
        CCompanyInfo::Page(u"/RKError/errorDetail.asp?sError="_s + CommonProcs::UrlEncode(line));
    return page.isEmpty() ? ReportHtml::Text(line) : ReportHtml::Link(page, ReportHtml::Text(line));
}

std::optional<QString> CReportsLogReport::ReplaceValue(const Node &node)
{
    const QString name = node.Name();
    if (name == "REPORTNAME"_L1)
        return ReportHtml::Text(ReportName());
    if (name == "UPDATEAVAILABLEMESSAGE"_L1) {
        if (!TextFunctions::SameText(SettingsFile::Read(u"Check Update", u"UpdateFound"), u"True"))
            return QString();
        const QString notice = CommonModule::GetLocalizedText(
            9427, u"*** NEW UPDATE WAS DOWNLOADED!  PLEASE INSTALL FROM {UpdateFileName} ***"_s,
            {{u"{UpdateFileName}"_s, SettingsFile::Read(u"Check Update", u"UpdateFileName")}});
        return u"<CENTER><FONT SIZE=\"+1\">"_s + ReportHtml::Text(notice) + u"</FONT></CENTER><BR>"_s;
    }
    return {};
}

std::optional<bool> CReportsLogReport::Condition(const Node &node)
{
    const QString name = node.Name();
    if (name == "URLSSEARCHED"_L1)
        return Record().SearchURLsCheck == 1;
    if (name == "ARCHIVEREPORTS"_L1)
        return Record().StoreData == 1;
    if (name == "ACTUALRESULTSDELETED"_L1)
        return Record().chkCleanUp == 1;
    return {};
}

std::optional<bool> CReportsLogReport::ListExists(const QString &name)
{
    if (name == "FAILEDSEARCHES"_L1)
        return !Mission().FailedLines().value(0).isEmpty();
    return {};
}

bool CReportsLogReport::WriteList(const Node &list)
{
    const QString name = list.Name();
    if (name == "URLSSEARCHED"_L1)
        WriteLines(list, "Url"_L1, Record().SearchURLs.split(u"\r\n"_s));
    else if (name == "ENGINES"_L1)
        WriteLines(list, "EngineName"_L1, Record().PickedEngines);
    else if (name == "SEARCHRESULTS"_L1)
        WriteLines(list, "SearchResult"_L1, SearchResults(), As::Html);
    else if (name == "FAILEDSEARCHES"_L1)
        WriteLines(list, "FailedSearch"_L1, FailedSearches(), As::Html);
    else
        return false;
    return true;
}

void CReportsLogReport::WriteLines(const Node &list, QLatin1StringView valueName, const QStringList &lines,
                                   As form)
{
    for (const QString &line : lines) {
        ReportContext row;
        row.Add(valueName, line, form);
        WriteRow(list, row);
    }
}

QStringList CReportsLogReport::SearchResults() const
{
    const QStringList lines = Mission().ProgressLines();
    const SearchJobs &searches = Mission().MasterSearchList();
    QStringList results;
    for (int i = 0; i < lines.size(); ++i) {
        if (lines.at(i).isEmpty())
            continue;
        const QString text = ReportHtml::Text(lines.at(i));
        const QString search = Mission().ProgressLineSearch(i);
        const bool hasPage = Record().chkCleanUp == 0 && searches.Exists(search);
        // Archives find the link behind the marker.
        results.append(
            hasPage ? u"<!--ACTUAL PAGE-->"_s
                    + ReportHtml::Link(CommonProcs::GetFileName(searches.Item(search)->LocalFileName), text)
                    : text);
    }
    return results;
}

QStringList CReportsLogReport::FailedSearches() const
{
    QStringList links;
    for (const QString &line : Mission().FailedLines()) {
        if (!line.isEmpty())
            links.append(CreateRKErrorURL(line));
    }
    return links;
}
