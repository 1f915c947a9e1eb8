/*
 * Answers the template's questions to the page analysis report: ReplaceValue supplies the text for
 * a keyword, Condition decides a yes or no. Both look up the name in a static table of small
 * functions and pass the chosen one a bundle of references to the current report's data. A name
 * that is in no table gives an empty optional, which differs from an empty text: the latter is a
 * real answer that prints nothing. Most values are prepared as HTML on the way, by ReportHtml or
 * CriticHtml.
 */
#include "analysis/CReportsCriticReport.h"

#include "analysis/ModAnalyzer.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <QFileInfo>
#include <QHash>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using ReportHtml::Text;

namespace {
using Node = CReportsTemplateDOMNode;

/// The keywords for addresses of help pages, and their items in the knowledge file.
const QHash<QString, QString> HelpItems = {
    {u"KEYWORDHELPURL"_s, u"KeywordHelp"_s},
    {u"PARTIALMATCHHELPURL"_s, u"PartialMatchHelp"_s},
    {u"NONEXACTSEARCHHELPURL"_s, u"NonExactMatchHelp"_s},
    {u"EXACTSEARCHHELPURL"_s, u"ExactMatchHelp"_s},
    {u"CASESENSITIVEHELPURL"_s, u"CaseSensitiveHelp"_s},
    {u"KNOWLEDGEBASEHELPURL"_s, u"KnowledgeBaseHelp"_s},
    {u"STATISTICALAVERAGEHELPURL"_s, u"StatisticalAverageHelp"_s},
    {u"COMPAREPAGEHELPURL"_s, u"ComparePageHelp"_s},
    {u"CRITICHELPURL"_s, u"CriticHelp"_s},
    {u"ANALYSISSUGGESTIONSHELPURL"_s, u"AnalysisSuggestionsHelp"_s},
    {u"AREASOFPAGEHELPURL"_s, u"StatisticsVaryHelp"_s},
    {u"GENERALSUGGESTIONSHELPURL"_s, u"GeneralSuggestionsHelp"_s},
    {u"PAGEANALYSISHELPURL"_s, u"AnalysisHelp"_s},
    {u"AREAHELPURL"_s, u"AreaHelp"_s},
    {u"DETAILHELPURL"_s, u"DetailHelp"_s},
    {u"FREQUENCYHELPURL"_s, u"DetailHelp"_s},
    {u"WORDSHELPURL"_s, u"WordsHelp"_s},
    {u"NOISEWORDHELPURL"_s, u"NoiseWordsHelp"_s},
    {u"PAGERELEVANCYHELPURL"_s, u"FactorsAffectingPageHelp"_s},
    {u"KEYWORDWEIGHTHELPURL"_s, u"WeightHelp"_s},
    {u"KEYWORDAVGPROMINENCEHELPURL"_s, u"AvgProminenceHelp"_s},
    {u"KEYWORDSTARTPOSHELPURL"_s, u"StartPosHelp"_s},
    {u"DOCUMENTHEADHELPURL"_s, u"HeadHelp"_s},
    {u"PAGEPROPERTIESHELPURL"_s, u"PropertiesHelp"_s},
    {u"MAINPAGEHELPURL"_s, u"MainPageHelp"_s},
    {u"TOPXPAGESHELPURL"_s, u"TopPageHelp"_s},
};

// The format written in the template's directive wins; the one passed in is only the default for
// directives without a format.
QString DateText(double date, const Node &node, const QString &format)
{
    return Text(Dates::Format(date, node.DateFormat.isEmpty() ? format : node.DateFormat));
}

/// A store tells its edition in its first record. Readers of the store go by records' names.
QString EditionField(CDataStore &store, const QString &field, const QString &defaultText)
{
    // The store has to be moved to its first record before the field is read, because it may stand
    // on any record when the report asks.
    store.FirstRecord();
    return store.GetRecordValue(field, defaultText);
}

QString Edition(CDataStore &store)
{
    return Text(EditionField(store, u"Version"_s, u"0"_s));
}

QString EditionDate(CDataStore &store, const Node &node)
{
    // Dots become hyphens so that a date stored with dots has the same form as the default text.
    // The default stands in when the field is missing.
    const double date =
        CommonProcs::TextToDate(EditionField(store, u"VersionDate"_s, u"1999-01-01"_s).replace(u'.', u'-'));
    // Zero is taken as the sign that the text was no date, and the report stops with an error
    // instead of printing a meaningless day.
    if (date == 0)
        throw RunTimeError(ErrorNumber::TypeMismatch, u"CReportsCriticReport"_s, u"Type mismatch"_s);
    return DateText(date, node, u"Short Date"_s);
}

QString EngineLink(const CriticFindings &findings)
{
    // The name is converted to HTML text before the tests, so it can be returned or used as link
    // text as it is. Only a named engine gets a link to its home page; the generic one has its
    // name printed plainly.
    const QString engine = Text(findings.Engine());
    if (engine.isEmpty())
        return GetLocalizedText(12132, u"None Specified"_s);
    return TextFunctions::SameText(engine, u"GENERIC SEARCH ENGINE")
        ? engine
        : ReportHtml::Link(findings.EngineHomePage(), engine);
}

QString TopPagesDate(const CAnalyzerInfo &info, const Node &node)
{
    // The date is the last change of the file that holds the top pages for this engine and these
    // keywords. If there is no such file, the keyword is replaced by nothing.
    const QFileInfo file(CommonProcs::NormalizePath(
        ModAnalyzer::TopPagesFileName(info.Page_SearchEngine, info.Page_SearchKeywords)));
    return file.isFile() ? DateText(Dates::FromDateTime(file.lastModified()), node, u"Short Date"_s)
                         : QString();
}
} // namespace

std::optional<QString> CReportsCriticReport::ReplaceValue(const Node &node)
{
    // Everything that an answer may use has to pass through this bundle. The table outlives the
    // report, so a function that captured the report itself would still point to the first one
    // when the next is written.
    struct Source {
        const CReportsCriticReport &Report;
        const CriticFindings &Findings;
        const CAnalyzerInfo &Info;
        const CCriticDocuments &Documents;
        const Node &Directive;
    };
    using S = const Source &;
    // Counts with REQUESTED in the name come from the settings of the analysis, the plain ones
    // from the documents that were really made. With 5 comparison pages requested and 3 made, the
    // report can print both 5 and 3. To add a keyword, add an entry here; entries without captures
    // convert to the plain function pointers that the table stores.
    static const QHash<QString, QString (*)(S)> answers = {
        {u"REPORTNAME"_s, [](S s) { return Text(s.Report.ReportName()); }},
        {u"REPORTDATE"_s, [](S s) { return DateText(Dates::Now(), s.Directive, u"Long Date"_s); }},
        {u"REPORTTIME"_s, [](S s) { return DateText(Dates::Now(), s.Directive, u"Medium Time"_s); }},
        {u"MAINPAGELINK"_s,
         [](S s) {
             return CriticHtml::PageLink(s.Info.Page_URLIn, s.Info.Page_FilePath_Name,
                                         s.Info.Page_OriginalLocation);
         }},
        {u"MAINPAGEPROBLEM"_s, [](S s) { return Text(s.Report.MainPageProblem); }},
        {u"ERRORMESSAGE"_s, [](S s) { return s.Report.ErrorMessage(); }},
        {u"KEYWORDS"_s, [](S s) { return Text(s.Info.Page_SearchKeywords); }},
        {u"NOISEWORDCOUNT"_s, [](S s) { return QString::number(s.Documents.MainDocument().NoiseWordCount); }},
        {u"ENGINENAME"_s, [](S s) { return Text(s.Findings.Engine()); }},
        {u"ENGINELINK"_s, [](S s) { return EngineLink(s.Findings); }},
        {u"SEARCHPOSITION"_s,
         [](S s) {
             // A position without an engine says nothing, so both must be present; otherwise the
             // keyword is replaced by an empty text.
             const bool isKnown = s.Info.Page_SearchPosition > 0 && !s.Info.Page_SearchEngine.isEmpty();
             return isKnown ? QString::number(s.Info.Page_SearchPosition) : QString();
         }},
        {u"COMPARISONPAGELINK"_s,
         [](S s) {
             // The link goes to the first requested page, whether or not that page could be
             // analyzed.
             const CCriticComparisonPage &first = s.Info.ComparisonPages.Item(0);
             return CriticHtml::PageLink(first.Url, first.FilePath);
         }},
        {u"REQUESTEDCOMPARISONPAGESCOUNT"_s,
         [](S s) { return QString::number(s.Info.ComparisonPages.Count()); }},
        {u"COMPARISONPAGESCOUNT"_s,
         [](S s) { return QString::number(s.Documents.ComparisonDocuments().size()); }},
        {u"REQUESTEDTOPXPAGES"_s, [](S s) { return QString::number(s.Info.TopXXCount); }},
        {u"TOPXPAGESCOUNT"_s, [](S s) { return QString::number(s.Documents.TopXXDocuments().size()); }},
        {u"TOPXPAGESDATE"_s, [](S s) { return TopPagesDate(s.Info, s.Directive); }},
        {u"TOPXSKIPPEDRECORDSMESSAGE"_s, [](S s) { return s.Report.SkippedRecordsMessage(); }},
        {u"CRITICCONFIGVERSION"_s,
         [](S) { return Text(GlobalModule::CriticKnowledge.GetText(u"Version"_s, u"0"_s)); }},
        {u"CRITICKBVERSION"_s, [](S) { return Edition(GlobalModule::CriticRules); }},
        {u"CRITICKBDATE"_s, [](S s) { return EditionDate(GlobalModule::CriticRules, s.Directive); }},
        {u"ENGINEKBVERSION"_s, [](S s) { return Edition(s.Findings.Statistics); }},
        {u"ENGINEKBDATE"_s, [](S s) { return EditionDate(s.Findings.Statistics, s.Directive); }},
    };

    // For an unknown name the table gives a null pointer, and the search goes on with the help
    // pages.
    if (const auto answer = answers.value(node.Name()))
        return answer({*this, m_findings, m_findings.Info, m_findings.Documents, node});
    // The help table yields an empty text for names it does not know, which then count as
    // unanswered.
    if (const QString item = HelpItems.value(node.Name()); !item.isEmpty()) {
        const QString address = CriticHtml::HelpAddress(item);
        // Without an address the link in the template still needs a target, and "#" keeps the
        // reader on the report.
        return address.isEmpty() ? u"#"_s : ReportHtml::Address(address);
    }
    return {};
}

// Builds one red paragraph for pages that could not be loaded, or an empty text when there is
// nothing to tell. A problem with the main page takes precedence: the failed comparison pages are
// then not named.
QString CReportsCriticReport::ErrorMessage() const
{
    QStringList missing;
    for (const CCriticComparisonPage &page : m_findings.Info.ComparisonPages) {
        // Only these three reasons mean that a page could not be fetched. Pages left out for other
        // reasons do not appear in the message; the list of comparison pages shows their reason.
        if (page.Reason() == InvalidDownload || page.Reason() == PageNotFound
            || page.Reason() == NoServerResponse)
            missing += Text(page.Url.isEmpty() ? page.FilePath : page.Url);
    }
    if (MainPageProblem.isEmpty() && missing.isEmpty())
        return {};
    // Both texts are passed in a single call to arg, which replaces the two places in one pass.
    // With two chained calls, a "%2" within a page's address would be taken for the second place.
    return uR"(<p><center><font size="4" face="Arial" color="#FF0000"><strong>%1 %2</strong></font></center></p>)"_s
        .arg(!MainPageProblem.isEmpty()
                 ? GetLocalizedText(12135, u"The server was unable to locate the Main File for download."_s)
                 : u"These comparison pages could not be loaded: %1."_s.arg(missing.join(u", "_s)),
             GetLocalizedText(12137,
                              u"The file was most likely blank or misspelled. Correct and try again."_s));
}

QString CReportsCriticReport::SkippedRecordsMessage() const
{
    // Nothing was skipped, so there is nothing to explain and the keyword becomes an empty text.
    if (TopXPages.RecordsSkipped < 1)
        return {};
    // The engine statistics may carry their own wording under this item; the text here is the
    // default. Both can use the two placeholders filled in below.
    const QString text = m_findings.Statistic(
        u"TopxxExplainRecordsJump"_s,
        u"<small>The first results of {EngineName} are not ranked by the content of their pages and were "
        "skipped. The pages analyzed begin at position {STARTPOS}.</small>"_s);
    // The first analyzed position follows the skipped ones: 10 skipped records give position 11.
    return CommonProcs::FormatMessage(text,
                                      {{u"{EngineName}"_s, Text(m_findings.Engine())},
                                       {u"{STARTPOS}"_s, QString::number(TopXPages.RecordsSkipped + 1)}});
}

// Decides the template's conditions. An empty optional means that the name is not known here,
// which is not the same as false.
std::optional<bool> CReportsCriticReport::Condition(const Node &node)
{
    // Gathered anew for each call, so the counts are those of the moment when the template asks.
    struct Source {
        const CAnalyzerInfo &Info;
        const CCriticAnalyzer &Analyzer;
        const CCriticDocument &Page;
        qsizetype Compared; ///< pages that were analysed
        qsizetype TopPages;
    };
    using S = const Source &;
    // The operator and the number are part of the name and are not parsed: "TOPXPAGESCOUNT.GT.1"
    // is an entry of its own, and a template that wants ".GT.2" needs a new one. The flags are
    // tested differently: any value but 0 switches PARTIALMATCH on, while CASESENSITIVE holds for
    // 1 alone. HASCOMPARISONPAGES looks at what was requested, so it can hold although no page was
    // analyzed.
    static const QHash<QString, bool (*)(S)> conditions = {
        {u"REQUESTEDCOMPARISONPAGESCOUNT.GT.0"_s, [](S s) { return s.Info.ComparisonPages.Count() > 0; }},
        {u"REQUESTEDCOMPARISONPAGESCOUNT.GT.1"_s, [](S s) { return s.Info.ComparisonPages.Count() > 1; }},
        {u"COMPARISONPAGESCOUNT.LT.REQUESTEDCOMPARISONPAGESCOUNT"_s,
         [](S s) { return s.Compared < s.Info.ComparisonPages.Count(); }},
        {u"COMPARISONPAGESCOUNT.GT.0"_s, [](S s) { return s.Compared > 0; }},
        {u"COMPARISONPAGESCOUNT.EQ.1"_s, [](S s) { return s.Compared == 1; }},
        {u"COMPARISONPAGESCOUNT.GT.1"_s, [](S s) { return s.Compared > 1; }},
        {u"TOPXPAGESCOUNT.LT.REQUESTEDTOPXPAGESCOUNT"_s, [](S s) { return s.TopPages < s.Info.TopXXCount; }},
        {u"REQUESTEDTOPXPAGESCOUNT.GT.0"_s, [](S s) { return s.Info.TopXXCount > 0; }},
        {u"TOPXPAGESCOUNT.GT.0"_s, [](S s) { return s.TopPages > 0; }},
        {u"TOPXPAGESCOUNT.EQ.1"_s, [](S s) { return s.TopPages == 1; }},
        {u"TOPXPAGESCOUNT.GT.1"_s, [](S s) { return s.TopPages > 1; }},
        {u"HASCOMPARISONPAGES"_s,
         [](S s) { return s.Info.ComparisonPages.Count() > 0 || s.Info.TopXXCount > 0; }},
        {u"COMPARETOENGINESTATS"_s, [](S s) { return s.Info.CompareToEngineStats; }},
        {u"ISDIRECTORYENGINE"_s, [](S s) { return s.Analyzer.EngineSkipsDeepSearch(); }},
        {u"ISASIANENGINE"_s, [](S s) { return s.Analyzer.IsChinaOrJapanEngine(); }},
        {u"PARTIALMATCH"_s, [](S s) { return s.Info.Page_PartialMatch != 0; }},
        {u"EXACTSEARCH"_s, [](S s) { return s.Analyzer.IsQuotedPhrase(); }},
        {u"CASESENSITIVE"_s, [](S s) { return s.Info.Page_CaseSensitive == 1; }},
        {u"SEARCHPHRASEWORDCOUNT.GT.1"_s, [](S s) { return s.Analyzer.GetKeywordWordCount() > 1; }},
        {u"SEARCHPHRASEWORDCOUNT.EQ.1"_s, [](S s) { return s.Analyzer.GetKeywordWordCount() == 1; }},
        {u"COUNTSCHARACTERS"_s, [](S s) { return PageWords::CountsCharacters(s.Page.AccumBodyText); }},
        {u"PRINTDETAIL"_s, [](S s) { return s.Analyzer.IsFullAnalysis(); }},
        {u"NOISEWORDSIGNORED"_s,
         [](S s) { return !s.Info.NoiseWordList.isEmpty() || s.Info.NoiseWordSize > 0; }},
        {u"HASAREASINDOCHEAD"_s, [](S s) { return s.Page.Areas().HasAreasInDocHead(); }},
        {u"HASAREASINDOCBODY"_s, [](S s) { return s.Page.Areas().HasAreasInDocBody(); }},
    };

    const CCriticDocuments &documents = m_findings.Documents;
    // The values in braces follow the order of the fields in Source. The last two are both counts,
    // so the compiler would not notice if they were swapped.
    if (const auto condition = conditions.value(node.Name()))
        return condition({m_findings.Info, m_findings.Analyzer, documents.MainDocument(),
                          documents.ComparisonDocuments().size(), documents.TopXXDocuments().size()});
    return {};
}
