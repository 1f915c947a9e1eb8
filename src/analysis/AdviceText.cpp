/*
 * Turns a rule's description into HTML by working through its placeholders from left to right.
 * ReadPlaceholder moves plain text from m_rest to m_output and lets Fill or ConditionalBlock
 * answer the placeholder; a handler may also take text that follows from m_rest. An optional block
 * leaves a marker in m_output, so that an empty answer can cut the block out on both sides. A
 * handler can drop the whole advice, which Assemble reports as an empty text. The outcome is
 * shared with AdviceEngine and can be changed here, so the order of placeholders and of rules
 * matters.
 */
#include "analysis/AdviceText.h"

#include "analysis/AdviceFunctions.h"
#include "analysis/CriticFindings.h"
#include "analysis/LinkPopularity.h"
#include "analysis/PageFacts.h"
#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "core/modRankora.h"
#include "engines/URLModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/FailSafe.h"
#include "platform/Localisation.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"
#include "reports/ReportContext.h"

#include <QFileInfo>
#include <QHash>
#include <QRegularExpression>

#include <cmath>
#include <functional>

using namespace Qt::StringLiterals;
using namespace AdviceFunctions;
using CommonModule::GetLocalizedText;
using CommonModule::UpperCaseText;
using CommonProcs::MakeSafeName;
using ReportHtml::Link;
using ReportHtml::Text;
using TextFunctions::Trim;

namespace {
// Stays in the output to show where a block began, until Assemble removes the markers.
const QString BlockMarker = u"{OPTIONAL}"_s;

[[noreturn]] void Malformed(const AdviceRule &rule, const QString &placeholder)
{
    throw RunTimeError(ErrorNumber::InvalidCall, u"AdviceText"_s,
                       u"Rule %1 has a malformed {%2}."_s.arg(rule.Name, placeholder));
}

/// The names of areas, spelled as in the tables and linked to their help.
QString LinkAreaNames(QString text)
{
    using namespace CriticArea;
    for (const int area : {MetaKeywords, MetaDescription, Title, Head, Heading, LinkText, Url, Alt, Comment,
                           BodyText, Body, Keyword, Keywords}) {
        const QString name = Name(area);
        // A name counts between the start or a blank and a comma, a full stop or a blank: "Title
        // tags" is linked, "titles" is not, nor is a name that ends the text.
        const QRegularExpression standingAlone(u"(?<=^| )%1(?=[,. ])"_s.arg(name),
                                               QRegularExpression::CaseInsensitiveOption);
        // Split and join put the link in as it stands, while a replace by pattern would read
        // backslashes in it as group references.
        text = text.split(standingAlone).join(CriticHtml::HelpLink(name + u"Help"_s, name));
    }
    return text;
}

QString Source(const QString &engine, const QString &item)
{
    return GlobalModule::CriticSources.GetText(MakeSafeName(engine) + item);
}

/// The engines whose results this one shows, under the names by which users know them.
QString CrawlerSources(const QString &engine)
{
    static const QRegularExpression linked(u"\">(.*?)</a>"_s, QRegularExpression::CaseInsensitiveOption);
    // An entry is either a plain name or a whole link.
    QStringList sources = Source(engine, u"SourceCrawler"_s).split(u',', Qt::SkipEmptyParts);
    for (QString &source : sources) {
        source = Trim(source);
        const QRegularExpressionMatch link = linked.match(source);
        const QString name = link.hasMatch() ? link.captured(1) : source;
        // Replaces just the name: in a link the address and the tags around it stay, while a plain
        // entry is replaced as a whole.
        if (const QString alias = Source(name, u"SourceAliasName"_s); !alias.isEmpty())
            source.replace(link.hasMatch() ? link.capturedStart(1) : 0, name.size(), alias);
    }
    return sources.join(u", "_s);
}

QString TrendWord(RuleOutcome::Trend trend)
{
    switch (trend) {
    case RuleOutcome::Trend::Increase:
        return GetLocalizedText(12160, u"increasing"_s);
    case RuleOutcome::Trend::Decrease:
        return GetLocalizedText(12161, u"decreasing"_s);
    default:
        return {};
    }
}

/// Whether the two differ at most behind the second decimal.
bool HardlyDiffer(double a, double b)
{
    // The small addend makes up for binary fractions: 0.29 * 100 comes out just below 29 and would
    // be cut to 28.
    const auto hundredths = [](double value) { return std::floor(value * 100 + 1e-9); };
    // 2.341 and 2.349 both give 234 and hardly differ. Two whole numbers are never held to be
    // close here, not even equal ones; ShowTrend deals with those by their difference.
    return (a != std::floor(a) || b != std::floor(b)) && hundredths(a) == hundredths(b);
}
} // namespace

// The loop ends because each step takes at least one brace out of m_rest. What has gone to
// m_output is not searched for placeholders again, so braces in a filled-in value do no harm.
QString AdviceText::Assemble(const AdviceRule &rule, RuleOutcome &outcome, const PageFacts &page)
{
    AdviceText text(rule, outcome, page);
    while (!text.m_dropped && text.m_rest.contains(u'{'))
        text.ReadPlaceholder();
    return text.m_dropped ? QString() : QString(text.m_output + text.m_rest).remove(BlockMarker);
}

// The area names are linked before a placeholder is filled, so this step does not reach into names
// or addresses that come from the findings. The outcome is a reference, and changes to it reach
// the caller.
AdviceText::AdviceText(const AdviceRule &rule, RuleOutcome &outcome, const PageFacts &page)
    : m_rule(rule)
    , m_outcome(outcome)
    , m_page(page)
    , m_findings(page.Findings())
    , m_rest(LinkAreaNames(rule.Description))
{
}

void AdviceText::ReadPlaceholder()
{
    const qsizetype opening = m_rest.indexOf(u'{');
    m_output += m_rest.left(opening);
    m_rest.remove(0, opening + 1);
    const qsizetype closing = m_rest.indexOf(u'}');
    // An opening brace without its partner is dropped, and the text behind it goes out as it is,
    // which ends the loop.
    if (closing < 0) {
        m_output += std::exchange(m_rest, {});
        return;
    }
    const QString placeholder = UpperCaseText(Trim(m_rest.left(closing)));
    // The placeholder must be gone before it is answered, because handlers look at what follows
    // it.
    m_rest.remove(0, closing + 1);

    if (placeholder.startsWith("OPTIONAL"_L1) && placeholder != "OPTIONAL"_L1)
        ConditionalBlock(placeholder);
    else
        Fill(placeholder);
    // Follows each placeholder, so that the singular set by one figure does not reach a "(s)"
    // behind a later one.
    PluralMark();
}

void AdviceText::Fill(const QString &placeholder)
{
    using T = AdviceText;
    // The table is shared by all objects, so its entries get the object as an argument instead of
    // capturing this one. The names are in capitals, as ReadPlaceholder passes them.
    static const QHash<QString, std::function<void(T &)>> placeholders = {
        {u"OPTIONAL"_s, &T::OpenBlock},
        {u"/OPTIONAL"_s, [](T &t) { t.m_blockOpen = false; }},
        {u"TRUE/FALSE"_s, &T::ChooseBranch},
        {u"AREA1"_s, [](T &t) { t.ShowArea(t.m_rule.First); }},
        {u"AREA2"_s, [](T &t) { t.ShowArea(t.m_rule.Second); }},
        {u"FILE1"_s, [](T &t) { t.ShowStatistic(t.m_outcome.First.Statistic); }},
        {u"FILE2"_s, [](T &t) { t.ShowStatistic(t.m_outcome.Second.Statistic); }},
        {u"VALUE1"_s, [](T &t) { t.m_output += t.ValueText(t.m_outcome.First.Value); }},
        {u"VALUE2"_s, [](T &t) { t.m_output += t.ValueText(t.m_outcome.Second.Value); }},
        {u"WORDS/CHARACTERS"_s, &T::ShowUnit},
        {u"RANGE"_s, &T::ShowRange},
        {u"INCREASE/DECREASE"_s, &T::ShowTrend},
        {u"CURRENTEXT"_s, &T::ShowCurrentExtension},
        {u"FREEDOMAINNAME"_s, [](T &t) { t.m_output += Text(t.m_page.FreeDomain()); }},
        {u"PAGESIZE"_s, &T::ShowPageSize},
        {u"SUPPORTEDCHARSET"_s, &T::ShowSupportedCharset},
        {u"ENGINENAME"_s, &T::ShowEngine},
        {u"ENGINELINK"_s, &T::ShowEngine},
        {u"ANALYSISLINK"_s,
         [](T &t) { t.m_output += Link(u"#DetailArea"_s, t.TakeLinkText(u"/ANALYSISLINK"_s)); }},
        {u"HELPURL"_s, &T::ShowHelpUrl},
        {u"HELPLINK"_s, &T::ShowHelpLink},
        {u"SUBMITLINK"_s,
         [](T &t) { t.ShowSubmitLink(t.m_findings.Definition().Text(u"SubmitURL"), u"{/SUBMITLINK}"_s); }},
        {u"PAIDSUBMISSIONURL"_s,
         [](T &t) {
             t.ShowSubmitLink(Source(t.m_findings.Engine(), u"PaidSubmissionURL"_s),
                              u"{/PAIDSUBMISSIONURL}"_s);
         }},
        {u"SUBMITLIST"_s,
         [](T &t) {
             t.ShowOptional(
                 JoinListWithAnd(GlobalModule::GetSubmissionEngineListString(t.m_findings.Engine())));
         }},
        {u"SOURCECRAWLER"_s,
         [](T &t) { t.ShowOptional(JoinListWithAnd(CrawlerSources(t.m_findings.Engine()))); }},
        {u"POPULARITYCOUNT"_s, &T::ShowPopularityCount},
        {u"POPULARITYLINKS"_s, &T::ShowPopularityLinks},
        {u"AVGPOPULARITY"_s, &T::ShowAveragePopularity},
    };
    // These placeholders serve as item names in the source store themselves, so one branch answers
    // all three.
    static const QStringList sourceLists{u"SOURCEDIRECTORY"_s, u"SOURCEFEATURED"_s, u"SOURCEPPC"_s};

    // A name in neither table vanishes from the text. This also clears away closing tokens that no
    // handler has taken.
    if (const auto fill = placeholders.value(placeholder))
        fill(*this);
    else if (sourceLists.contains(placeholder))
        ShowOptional(JoinListWithAnd(Source(m_findings.Engine(), placeholder)));
}

// Handles a form such as OPTIONAL:KEEPIF[[FILE1]]>"0": the inner placeholder is filled, and the
// block stays if its answer holds against the quoted text.
void AdviceText::ConditionalBlock(const QString &placeholder)
{
    static const QRegularExpression form(uR"re(:KEEPIF\[\[(.*?)\]\]([^"]*)"(.*)")re"_s);
    static const QStringList operators{u"="_s, u"<>"_s, u">"_s, u"<"_s};
    const QRegularExpressionMatch condition = form.match(placeholder);
    if (!condition.hasMatch())
        Malformed(m_rule, placeholder);
    // An operator that is not listed leaves the one in force before.
    if (operators.contains(condition.captured(2)))
        m_blockOperator = condition.captured(2);

    // The condition's placeholder only answers: it neither shows nor takes a block away.
    const QString before = std::exchange(m_output, {});
    // With no block open, an empty answer from ShowOptional cannot strip the surrounding text.
    m_blockOpen = false;
    Fill(condition.captured(1));
    // Takes the answer out of the output and puts the earlier text back in one step.
    const RuleStatistic answer(Trim(std::exchange(m_output, before)));

    // The marker has to be written first: ShowOptional cuts back to it when the condition fails.
    OpenBlock();
    if (!answer.Holds(m_blockOperator, RuleStatistic(condition.captured(3))))
        ShowOptional({});
}

void AdviceText::PluralMark()
{
    // Reading the flag also clears it, so a figure of 1 counts for one placeholder only.
    const bool singular = std::exchange(m_singular, false);
    const qsizetype mark = m_rest.indexOf(u'(');
    // After a figure of 1, " link(s) found" becomes " link found", otherwise " links found". The
    // mark must be the first parenthesis and stand before the next placeholder; a later one
    // belongs to another figure.
    if (mark >= 0 && IsEnglish() && m_rest.mid(mark, 3) == "(s)"_L1 && !m_rest.left(mark).contains(u'{'))
        m_rest.replace(mark, 3, singular ? QString() : u"s"_s);
}

// An empty answer removes the block around it, and outside a block it just shows nothing. The flag
// is cleared at the same time, so the same block is not stripped twice.
void AdviceText::ShowOptional(const QString &html)
{
    m_output += html;
    if (html.isEmpty() && std::exchange(m_blockOpen, false))
        StripOptionalBlock(m_output, m_rest);
}

/// The text up to the closing token, when that is the next placeholder.
std::optional<QString> AdviceText::TakeEnclosed(const QString &closing)
{
    // No value means that the next placeholder is another one, and m_rest is then untouched. An
    // empty text between the two tokens is a value.
    const qsizetype end = m_rest.indexOf(u'{');
    if (end < 0 || !QStringView(m_rest).mid(end).startsWith(closing, Qt::CaseInsensitive))
        return {};
    const QString text = m_rest.left(end);
    m_rest.remove(0, end + closing.size());
    return text;
}

/// Without a closing token the link takes all that is left.
QString AdviceText::TakeLinkText(const QString &closing)
{
    const qsizetype end = m_rest.indexOf(u'{');
    if (end < 0 || !m_rest.contains(closing, Qt::CaseInsensitive))
        return std::exchange(m_rest, {});
    // "here{/HELPLINK}." gives "here" and leaves ".". The closing token comes without braces, and
    // the text ends at the next brace of whatever kind.
    const QString text = m_rest.left(end);
    m_rest = m_rest.section(u'}', 1);
    return text;
}

void AdviceText::OpenBlock()
{
    m_output += BlockMarker;
    m_blockOpen = true;
}

// This lets Advise hand over rules whose test failed: the text before "||" is for a rule that
// applies, the text behind it for one that does not. What stood before the placeholder is kept in
// both cases.
void AdviceText::ChooseBranch()
{
    const qsizetype split = m_rest.indexOf("||"_L1);
    if (m_outcome.Applies && split < 0)
        Malformed(m_rule, u"TRUE/FALSE"_s);
    m_rest = m_outcome.Applies ? m_rest.left(split) : m_rest.mid(split + 2);
}

void AdviceText::ShowArea(const AdviceRule::Test &test)
{
    const QString area = Trim(test.Area);
    const bool isUrl = TextFunctions::SameText(area, GetLocalizedText(9351, u"URL"_s));
    // The help is always looked up by the rule's own area name, even where another name is shown.
    m_output +=
        CriticHtml::HelpLink(area + u"Help"_s, isUrl ? GetLocalizedText(12162, u"Hyperlink Url"_s) : area);
}

void AdviceText::ShowStatistic(const RuleStatistic &statistic)
{
    static const QRegularExpression target(uR"(href=".*?">)"_s, QRegularExpression::CaseInsensitiveOption);
    // Set for PluralMark, which runs as soon as this placeholder is done.
    m_singular = statistic.Number() == 1;
    std::optional<QString> linkText = TakeEnclosed(u"{/FILE1}"_s);
    if (!linkText)
        linkText = TakeEnclosed(u"{/FILE2}"_s);

    if (linkText) {
        // Gives the link in a statistic a new text: <a href="x">y</a> with "here" enclosed becomes
        // <A href="x">here</A>. The pattern takes the tag's closing bracket along. Without a link
        // the statistic is shown and the enclosed text is lost.
        const QString link = target.match(statistic.Text()).captured();
        m_output += link.isEmpty() ? statistic.Text() : u"<A "_s + link + *linkText + u"</A>"_s;
    } else if (m_rule.IsPercentage() || m_rule.SpecialExpressionID == u".") {
        m_output += GlobalModule::FixPercent(statistic.Number(), false, false, !m_rule.IsPercentage());
    } else {
        m_output += statistic.IsNumber() ? WholeNumber(statistic.Number()) : statistic.Text();
    }
}

/// In which the figure before it counts the body text.
void AdviceText::ShowUnit()
{
    const bool characters = PageWords::CountsCharacters(m_findings.Documents.MainDocument().AccumBodyText);
    m_output += characters ? u"character"_s : u"word"_s;
    // Adds the plural itself, by the first statistic, and needs no "(s)" in the rule.
    if (m_outcome.First.Statistic.Number() != 1)
        m_output += u's';
}

// Takes a reference on purpose: a value below 1, unless it is a percentage, is raised to 1 in the
// outcome too. Later placeholders, such as the trend, then reckon with the number the reader has
// seen.
QString AdviceText::ValueText(double &value)
{
    if (!m_rule.IsPercentage())
        value = qMax(value, 1.0);
    m_singular = value == 1;
    return m_rule.IsPercentage() ? GlobalModule::FixPercent(value, false, true) : WholeNumber(value);
}

void AdviceText::ShowRange()
{
    // A range of one number is written as that number: 5 and 5 give " of 5", while 17 and 23 give
    // " from 17 to 23".
    const QString text = m_outcome.Low == m_outcome.High
        ? GetLocalizedText(12158, u" of {LOWRANGE}"_s)
        : GetLocalizedText(12159, u" from {LOWRANGE} to {HIGHRANGE}"_s);
    m_output += CommonProcs::FormatMessage(text,
                                           {{u"{LOWRANGE}"_s, QString::number(m_outcome.Low)},
                                            {u"{HIGHRANGE}"_s, QString::number(m_outcome.High)}});
}

/// Before "<-@->" stands the advice for too little, behind it that for too much.
void AdviceText::ShowTrend()
{
    using enum RuleOutcome::Trend;
    constexpr auto Marker = "<-@->"_L1;
    const auto &[statistic, value] = m_outcome.First;
    // Advice to change a figure makes no sense when the report shows both figures alike, so the
    // whole piece is dropped.
    if (HardlyDiffer(statistic.Number(), value)) {
        m_dropped = true;
        return;
    }
    // The direction is worked out from the rounded figures, so that it agrees with what the reader
    // sees.
    const auto shown = [](double number) { return GlobalModule::StringToDecimal(FixDecimals(number)); };
    const double lacking = shown(value) - shown(statistic.Number());
    const RuleOutcome::Trend measured = lacking > 0 ? Increase : lacking < 0 ? Decrease : None;

    // The marker stands before this placeholder and has therefore already moved to the output.
    const qsizetype marker = m_output.indexOf(Marker);
    if (marker < 0) {
        // Without a marker only a word is added. The range test's trend goes first, because it
        // knows the limits and not just the value.
        m_output += TrendWord(m_outcome.Advised == None ? measured : m_outcome.Advised);
    } else if (m_outcome.Advised == Increase || measured == Increase) {
        // Keeps what stands before the marker: "Add words.<-@->Try {INCREASE/DECREASE} it."
        // becomes "Add words."
        m_output.truncate(marker);
        m_rest.clear();
    } else if (measured == None) {
        m_dropped = true;
    } else {
        // The same text becomes "Try decreasing it.", with the rest read on as usual.
        m_output = m_output.mid(marker + Marker.size()) + TrendWord(Decrease);
    }
}

void AdviceText::ShowCurrentExtension()
{
    const QString ending = m_page.DomainEnding();
    // The advice is pointless if the first statistic already lists the page's own ending.
    m_dropped = m_outcome.First.Statistic.Text().contains(ending);
    m_output += Text(ending);
}

void AdviceText::ShowPageSize()
{
    // The size is that of the saved file in bytes. If the file is gone, the exception also ends
    // the section's advice.
    const QFileInfo file(CommonProcs::NormalizePath(m_findings.Info.Page_FilePath_Name));
    if (!file.isFile())
        throw RunTimeError(ErrorNumber::FileNotFound, u"AdviceText"_s, u"File not found"_s);
    m_output += QString::number(file.size());
}

void AdviceText::ShowEngine()
{
    // Serves two placeholders: text up to {/ENGINELINK} replaces the engine's name, and without a
    // home page either is shown unlinked.
    const QString text = TakeEnclosed(u"{/ENGINELINK}"_s).value_or(Text(m_findings.Engine()));
    const QString address = m_findings.EngineHomePage();
    m_output += address.isEmpty() ? text : Link(address, text);
}

void AdviceText::ShowSubmitLink(const QString &address, const QString &closing)
{
    if (address.isEmpty())
        return ShowOptional({});
    // An address without a scheme would be taken as relative to the report.
    const QString target = URLModule::IsHttpUrl(address) ? address : u"http://"_s + address;
    // The attribute stands in single quotes, so a quote in the address must be written as %27.
    // Both values go in by one call, which does not look for markers in what it has filled in, so
    // a "%20" in the address survives.
    m_output += u"<A HREF='%1'>%2</A>"_s.arg(ReportHtml::Address(target).replace(u'\'', u"%27"_s),
                                             TakeEnclosed(closing).value_or(QString()));
}

void AdviceText::ShowHelpUrl()
{
    static const QRegularExpression usable(u"https?://|mailto:"_s, QRegularExpression::CaseInsensitiveOption);
    // If the address is not usable, nothing is taken from m_rest: the enclosed words stay as plain
    // text, and the closing token vanishes as an unknown placeholder.
    if (m_rule.HelpUrl.contains(usable))
        m_output += Link(m_rule.HelpUrl, TakeLinkText(u"/HELPURL"_s));
}

void AdviceText::ShowHelpLink()
{
    const QString text = TakeLinkText(u"/HELPLINK"_s);
    // The file name comes from the link's text, so links with the same text share one help page.
    const QString name = u"CRHlp"_s + modRankora::MakeSafeFileName(UpperCaseText(Trim(text))) + u".htm"_s;
    const QString path = CommonProcs::PathJoin(m_findings.ReportFolder, name);
    // A page already in the folder is kept, so the first rule with this text decides its content.
    if (!m_rule.HelpLinkText.isEmpty() && !CommonProcs::FileExists(path)) {
        const QString cause = CommonProcs::ReplaceFile(path, Localisation::TextToBytes(HelpPage(Trim(text))));
        // A failed write is noted but does not stop the advice; the link is still written.
        if (!cause.isEmpty())
            FailSafe::Note(u"The help page %1 could not be written: %2"_s.arg(path, cause));
    }
    m_output += Link(name, text);
}

QString AdviceText::HelpPage(const QString &subject)
{
    QString help = m_rule.HelpLinkText;
    // The value comes as a function and is asked for only when the placeholder occurs, because
    // ValueText may change the outcome.
    const auto fill = [&help](const QString &placeholder, const auto &value) {
        const QRegularExpression inBraces(uR"(\{ *%1 *\})"_s.arg(placeholder),
                                          QRegularExpression::CaseInsensitiveOption);
        // Joining puts the value in unread, so backslashes in it keep their meaning.
        if (help.contains(inBraces))
            help = help.split(inBraces).join(value());
    };
    fill(u"ENGINENAME"_s, [this] { return Text(m_findings.Engine()); });
    fill(u"VALUE1"_s, [this] { return ValueText(m_outcome.First.Value); });
    fill(u"VALUE2"_s, [this] { return ValueText(m_outcome.Second.Value); });

    const QString title = GetLocalizedText(12163, u"%1 Zara Veveda Help on %2"_s,
                                           {{u"%1"_s, AppInfo::ProductName()}, {u"%2"_s, subject}});
    return uR"(<HTML><HEAD><TITLE>%1</TITLE></HEAD>)"
           R"(<BODY TEXT="#000000" BGCOLOR="#FFFFFF" LINK="#0000EE" VLINK="#551A8B" ALINK="#FF0000">)"
           R"(<FONT SIZE="2" FACE="ARIAL" COLOR="#000000"><CENTER><H2>%1</H2></CENTER>)"
           "<P>&nbsp;</P><P><STRONG>%2</STRONG></P></FONT></BODY></HTML>\r\n"_s.arg(title, help);
}

void AdviceText::ShowSupportedCharset()
{
    const QString charset = m_page.Charset();
    // The list has one code page to a line. It is compared by number, so different names of one
    // charset count as the same.
    const QStringList supported =
        SiteDefinition(m_findings.Engine()).Text(u"SupportedCodePages").split(u"\r\n"_s);
    ShowOptional(supported.contains(QString::number(Localisation::SetCharset(charset))) ? Text(charset)
                                                                                        : QString());
}

void AdviceText::ShowPopularityCount()
{
    // When link counting is turned off, the whole advice goes, not just its optional block.
    m_dropped = !m_findings.Info.DoLinkPopularity;
    const ModAnalyzer::LinkQuery query = ModAnalyzer::FindLinkQuery(m_findings.Info);
    // Without a query for counting, only the optional block is taken away, and the advice itself
    // stays.
    if (m_dropped || query.Pattern.isEmpty())
        return ShowOptional({});
    const auto counts = ModAnalyzer::GETPOPULARITYCOUNT(m_findings.Analyzer.Run(), m_findings.Info, query,
                                                        m_findings.Statistics);
    // A count that brought no result drops the advice, so that no figure is shown for it.
    m_dropped = !counts;
    if (m_dropped)
        return;
    // Stays set for the rest of the section and makes ShowPopularityLinks drop its advice, which
    // would repeat this one.
    m_outcome.PopularityFound = true;

    const auto show = [&](const QString &text, int links, const QString &domain) {
        m_output += CommonProcs::FormatMessage(text,
                                               {{u"%1"_s, QString::number(links)},
                                                {u"%2"_s, Text(Trim(domain))},
                                                {u"%3"_s, Text(Trim(query.Engine))}})
            + u"  "_s;
    };
    show(GetLocalizedText(12153, u"%1 links to domain %2 were found using %3 to perform the check."_s),
         counts->NumLinks, counts->DomainUsed);
    // The comparison sentence needs a domain that was counted, which is not there in each run.
    if (!counts->CompareDomainUsed.isEmpty())
        show(GetLocalizedText(12154,
                              u"%1 links to compare domain %2 were found using %3 to perform the check."_s),
             counts->CompareNumLinks, counts->CompareDomainUsed);
}

void AdviceText::ShowPopularityLinks()
{
    static const QRegularExpression domainPlace(uR"(\{DOMAINNAME[^}]*\})"_s);
    // After a count the links are no longer needed. The rest still runs, but Assemble throws its
    // output away.
    m_dropped = m_outcome.PopularityFound;
    const QString pattern = m_findings.Definition().Text(u"PopularityLink");
    const QRegularExpressionMatch place = domainPlace.match(pattern);
    if (!place.hasMatch())
        return ShowOptional({});
    const auto link = [&](const QString &domain, const QString &text) {
        // The place was found in the unchanged pattern, so each link starts from a fresh copy;
        // otherwise the position would no longer fit.
        return Link(QString(pattern).replace(place.capturedStart(), place.capturedLength(), domain), text);
    };
    m_output += u"<BR>"_s
        + link(m_findings.Info.Page_DomainName, GetLocalizedText(12156, u"[View Main Page Popularity]"_s));

    // Only the first comparison page gets a link, and only if it has a web address.
    const CCriticComparisonPages &compared = m_findings.Info.ComparisonPages;
    if (compared.Count() == 0 || !URLModule::IsHttpUrl(compared.Item(0).Url))
        return;
    // Takes off the scheme and the file name: "host/shoes/red.htm" becomes "host/shoes/". A bare
    // host has no slash and stays whole.
    QString folder = compared.Item(0).Url.section("://"_L1, 1);
    if (folder.contains(u'/'))
        folder.truncate(folder.lastIndexOf(u'/') + 1);
    if (!folder.isEmpty())
        m_output += u"&nbsp;"_s.repeated(12)
            + link(folder, GetLocalizedText(12157, u"[View Compare Page Popularity]"_s));
}

void AdviceText::ShowAveragePopularity()
{
    // With no top pages, or an average below 1, the sentence would recommend nothing, so its
    // optional block goes.
    if (m_findings.Info.TopXXCount < 1 || m_findings.TopXLinkPopAvg < 1)
        return ShowOptional({});
    m_output +=
        GetLocalizedText(12155,
                         u"The average link popularity of the top %1 pages for your search term on %2 "
                         "is %3, so it's recommended you have at least that many links."_s,
                         {{u"%1"_s, QString::number(m_findings.Info.TopXXCount)},
                          {u"%2"_s, Text(m_findings.Engine())},
                          {u"%3"_s, QString::number(m_findings.TopXLinkPopAvg)}})
        + u' ';
}
