/*
 * Fills the lists of the page analysis report. The base class calls the overridden methods with
 * names from the template; WriteList picks the matching print method, which builds one
 * ReportContext per row and hands it to WriteRow. The figures come from m_findings, the advice
 * from m_advice, and the lists of pages from what the run supplied. Prepare completes the findings
 * from the public fields, so those must be set before the report is created.
 */
#include "analysis/CReportsCriticReport.h"

#include "analysis/CriticAreaRows.h"
#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "reports/CReportsTemplateMgr.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
/// What the two lists of pages have in common.
ReportContext PageRow(const CCriticComparisonPage &page, int number)
{
    // The comment mixes markup with the reason, so it is added as HTML and the reason goes through
    // ReportHtml::Text first. A page that was analyzed in full gets an empty comment, one that was
    // cut short gets the reason alone.
    QString comment;
    if (!page.Analyze)
        comment = page.Reason() == NoChangeDetected
            ? u"Page not analyzed:&nbsp;"_s
            : u"Skipped: "_s + ReportHtml::Text(page.ReasonText()) + u".&nbsp;*"_s;
    else if (page.Reason() == ExceededDownloadSizeTruncated)
        comment = ReportHtml::Text(page.ReasonText()) + u'.';
    ReportContext row;
    row.Add("PageComment"_L1, comment, ReportContext::As::Html);
    row.Add("Url"_L1, CriticHtml::Target(page.Url, page.FilePath), ReportContext::As::Html);
    row.Add("ItemValue"_L1, number);
    return row;
}
} // namespace

CReportsCriticReport::CReportsCriticReport(CCriticAnalyzer &parent, const CAnalyzerInfo &info)
    : ReportWriter(ReportThemes::CriticReport, GetLocalizedText(8793, u"Zara Veveda"_s))
    , m_findings{info, parent, parent.Documents(), parent.Statistics()}
{
    TemplateTheme = info.ReportSettings.TemplateTheme;
    CommonInfo = std::make_shared<CReportsCommonInfo>();
}

// Defined here because the header only declares CFile, and destroying the unique_ptr to it needs
// the complete type.
CReportsCriticReport::~CReportsCriticReport() = default;

void CReportsCriticReport::Prepare()
{
    // Copied now and not in the constructor, since the caller sets TopXLinkPopAvg and FileName
    // after construction.
    m_findings.TopXLinkPopAvg = TopXLinkPopAvg;
    m_findings.ReportFolder = CommonProcs::GetFolder(FileName);
    // A page that was never read lacks nothing.
    if (m_findings.HasMainPage())
        m_advice.emplace(m_findings, AdviceRule::ReadAll(GlobalModule::CriticRules));
}

void CReportsCriticReport::WriteBeginning(const QString &templateChoice)
{
    // Relies on the report folder that Prepare derives from FileName.
    CReportsTemplateMgr::CopyDependencyFiles(m_findings.ReportFolder, TemplateTheme, templateChoice);
}

std::optional<bool> CReportsCriticReport::ListExists(const QString &name)
{
    if (name == "DOCUMENTSUMMARIES"_L1)
        return m_findings.HasMainPage();
    // An empty optional is not a no: it says that this class has no answer for the list.
    return {};
}

// The result tells whether the name is known here, not whether rows were written. A known list
// without any entries still returns true.
bool CReportsCriticReport::WriteList(const Node &list)
{
    using enum AdviceEngine::Section;
    const QString name = list.Name();
    if (name == "STATISTICALAVERAGESSUGGESTIONS"_L1)
        PrintSuggestions(StatisticalAverages, list);
    else if (name == "PAGEANALYSISSUGGESTIONS"_L1)
        PrintSuggestions(PageAnalysis, list);
    else if (name == "GENERALSUGGESTIONS"_L1)
        PrintSuggestions(General, list);
    else if (name == "DOCUMENTHEADAREAS"_L1)
        PrintAreas(m_findings.Documents.MainDocument().DocHeadAreas(), list);
    else if (name == "DOCUMENTBODYAREAS"_L1)
        PrintAreas(m_findings.Documents.MainDocument().DocBodyAreas(), list);
    else if (name == "DOCUMENTSUMMARIES"_L1)
        PrintOverallFigures(list);
    else if (name == "PAGEPROPERTIES"_L1)
        PrintPageProperties(list);
    else if (name == "TOPXPAGES"_L1)
        PrintTopXPagesList(list);
    else if (name == "COMPARISONPAGES"_L1)
        PrintComparisonPagesList(list);
    else
        return false;
    return true;
}

void CReportsCriticReport::PrintSuggestions(AdviceEngine::Section section, const Node &list)
{
    // Without a main page there is no advice engine, and the list simply stays without rows.
    if (!m_advice)
        return;
    int number = 0;
    // The engine calls back once per piece of advice, so the numbers run from 1 without gaps
    // within a section and start again in the next one.
    m_advice->Advise(section, [&](const QString &advice) {
        ReportContext row;
        row.Add("Suggestion"_L1, advice, As::Html);
        row.Add("ItemValue"_L1, ++number);
        WriteRow(list, row);
        if (CFile *trace = GetCriticCheckFile())
            trace->WriteLine(advice);
    });
}

CFile *CReportsCriticReport::GetCriticCheckFile()
{
    // The file is made when the first advice needs it and then kept for the whole report. If
    // opening fails, the object stays as well, so later calls return null without trying again.
    // Opening for append keeps the advice of earlier reports.
    if (!m_criticCheckFile && GlobalModule::CheckCriticSwitch) {
        m_criticCheckFile = std::make_unique<CFile>();
        m_criticCheckFile->OpenFile(AppInfo::InProgramFolder(u"CriticCheck.htm"_s), CFile::AppendText, true);
    }
    return m_criticCheckFile && m_criticCheckFile->IsOpen() ? m_criticCheckFile.get() : nullptr;
}

void CReportsCriticReport::PrintAreas(const QList<const CCriticDocumentArea *> &areas, const Node &list)
{
    // The number lives in the object, not in the method, so it runs on from one area list to the
    // next: after three head areas the first body area gets 4. It counts areas, however many rows
    // an area prints.
    for (const CCriticDocumentArea *area : areas)
        CriticAreaRows(
            m_findings, [&](ReportContext &row) { WriteRow(list, row); }, ++m_rowNumber)
            .PrintArea(area->AreaType());
}

void CReportsCriticReport::PrintOverallFigures(const Node &list)
{
    using namespace CriticDocumentType;
    const CriticAreaRows rows(m_findings, [&](ReportContext &row) { WriteRow(list, row); });
    for (const int documentType : {Main, Comparison, TopPage})
        rows.PrintDocumentSummaries(documentType);
}

void CReportsCriticReport::PrintPageProperties(const Node &list)
{
    struct Property {
        int TextNumber;
        QString Label;
        QString (CCriticDocuments::*Value)(int documentType) const;
    };
    // The table is built once for the whole run and therefore holds only default labels and text
    // numbers. The localized text is fetched in the loop for each report.
    static const Property properties[] = {
        {12209, u"Most times keyword repeated in a row:"_s, &CCriticDocuments::MaxKeywordRepeat},
        {12210, u"Has same color text used as the background:"_s, &CCriticDocuments::UsesHiddenText},
        {12211, u"Has Hidden Input area:"_s, &CCriticDocuments::UsesHiddenInput},
        {12212, u"Uses Meta Refresh:"_s, &CCriticDocuments::UsesMetaRefresh},
        {12213, u"Uses frames:"_s, &CCriticDocuments::UsesFrames},
        {12214, u"Uses controls:"_s, &CCriticDocuments::UsesControls},
        {12215, u"Uses JavaScript:"_s, &CCriticDocuments::UsesJavaScript},
        {12216, u"Uses VBScript:"_s, &CCriticDocuments::UsesVBScript},
    };
    const CCriticDocuments &documents = m_findings.Documents;
    int number = 0;
    for (const Property &property : properties) {
        // Calls the member function of the row's property for one group of pages. A group without
        // pages yields 0 for the keyword repeats and No for the other properties.
        const auto valueOf = [&](int type) { return (documents.*property.Value)(type); };
        ReportContext row;
        row.Add("PageProperty"_L1, GetLocalizedText(property.TextNumber, property.Label));
        row.Add("MainPagePropertyValue"_L1, valueOf(CriticDocumentType::Main));
        row.Add("ComparisonPagesPropertyValue"_L1, valueOf(CriticDocumentType::Comparison));
        row.Add("TopXPagesPropertyValue"_L1, valueOf(CriticDocumentType::TopPage));
        row.Add("ItemValue"_L1, ++number);
        WriteRow(list, row);
    }
}

void CReportsCriticReport::PrintTopXPagesList(const Node &list)
{
    int number = 0;
    for (const CCriticComparisonPage &page : std::as_const(TopXPages)) {
        // Pads the rank to a common width of six characters for the template: rank 7 becomes "07."
        // plus three hard spaces, rank 100 becomes "100." plus two. The spaces are entities, so
        // the value has to be added as HTML.
        const QString rank = u"%1."_s.arg(page.Rank, 2, 10, QChar(u'0'));
        ReportContext row = PageRow(page, ++number);
        row.Add("PageNumber"_L1, QString(rank + u"&nbsp;"_s.repeated(6 - rank.size())), As::Html);
        WriteRow(list, row);
    }
}

void CReportsCriticReport::PrintComparisonPagesList(const Node &list)
{
    int number = 0;
    // Walks the requested pages, not the analyzed documents, so skipped pages are listed too, with
    // their reason in the comment.
    for (const CCriticComparisonPage &page : m_findings.Info.ComparisonPages) {
        ReportContext row = PageRow(page, ++number);
        // A page given as a local file has no URL and shows its path instead.
        row.Add("UrlLinkText"_L1, page.Url.isEmpty() ? page.FilePath : page.Url);
        WriteRow(list, row);
    }
}
