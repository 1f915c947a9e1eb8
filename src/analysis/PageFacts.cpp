#include "analysis/PageFacts.h"

#include "analysis/AdviceRule.h"
#include "analysis/CriticFindings.h"
#include "analysis/ReportFigures.h"
#include "analysis/SavedPage.h"
#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/Localisation.h"
#include "platform/TextFunctions.h"

#include <QHash>
#include <QStringTokenizer>

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;
using TextFunctions::SameText;
using TextFunctions::Trim;

namespace {
/// "WORDS-3" is the statistic "WORDS" and the offset -3; "SUB-DIRECTORY" has none.
std::pair<QString, double> SplitOffset(const QString &statistic)
{
    if (statistic.contains(u'+'))
        return {statistic.section(u'+', 0, 0), GlobalModule::StringToDecimal(statistic.section(u'+', 1))};
    if (const RuleStatistic less(statistic.section(u'-', 1)); less.IsNumber())
        return {statistic.section(u'-', 0, 0), -less.Number()};
    return {statistic, 0};
}

/// 2: the phrase stands in a line of the text. 1: only its words do, apart. 0: one is missing.
int PhraseIn(const CCriticDocument &page, const QString &text)
{
    int presence = CriticPhrase::Missing;
    for (const QStringView line : QStringTokenizer(text, u'\n'))
        presence = std::max<int>(presence, page.Phrase().PresenceIn(line));
    return presence;
}
} // namespace

PageFacts::PageFacts(const CriticFindings &findings)
    : m_findings(findings)
{
    const QString source = ModAnalyzer::NormalizePageText(findings.Info.Page_FilePath_Name).Text;
    m_upperCaseSource = UpperCaseText(source);
    m_charset = Localisation::PageCharset(source);
}

double PageFacts::GETSTATISTIC(const AdviceRule &rule, const QString &area, const QString &statistic) const
{
    const bool isAdjacent = SameText(rule.SpecialExpressionID, u"ADJACENT");
    if (isAdjacent && Trim(area) == u"HEAD") {
        const CCriticDocument &page = m_findings.Documents.MainDocument();
        return page.HasHeadTag && SameText(page.FirstAreaType, Trim(statistic));
    }
    const auto [measure, offset] = SplitOffset(isAdjacent ? QString() : UpperCaseText(statistic));
    const QString name = Trim(area + u' ' + measure);
    if (const std::optional<double> value = NamedStatistic(name))
        return *value;
    return ReportFigures::AsDecimal(MeasuredStatistic(name)) + offset;
}

std::optional<double> PageFacts::NamedStatistic(const QString &name) const
{
    struct Source {
        const PageFacts &Facts;
        const CCriticDocument &Page;
    };
    using S = const Source &;
    static const QHash<QString, double (*)(S)> statistics = {
        {u"DOMAIN NAME KEYWORDS"_s, [](S s) -> double { return s.Facts.KeywordPositionInDomain(); }},
        {u"DOMAIN NAME SUB-DIRECTORY"_s, [](S s) -> double { return s.Facts.IsInFolder(); }},
        {u"DOMAIN NAME FREE"_s, [](S s) -> double { return !s.Facts.FreeDomain().isEmpty(); }},
        {u"DOMAIN NAME SUB-DIRECTORY NOT FREE"_s,
         [](S s) -> double { return s.Facts.IsInFolder() && s.Facts.FreeDomain().isEmpty(); }},
        {u"HIDDEN TEXT"_s, [](S s) -> double { return s.Page.HasHiddenText > 0; }},
        {u"HIDDEN INPUT"_s, [](S s) -> double { return s.Page.HasHiddenInputFields > 0; }},
        {u"META REFRESH"_s, [](S s) -> double { return s.Page.HasMetaRefreshTag > 0; }},
        {u"META KEYWORDS COMMAS"_s, [](S s) -> double { return s.Page.HasCommasInKeywords; }},
        {u"META KEYWORDS UCASE"_s, [](S s) -> double { return s.Page.HasUCaseInKeywords; }},
        {u"META NOINDEX"_s, [](S s) -> double { return s.Page.RefusesEngines; }},
        {u"META NOINDEX ROBOT"_s,
         [](S s) -> double { return s.Page.RefusesOneEngine && !s.Page.RefusesEngines; }},
        {u"META VIEWPORT"_s, [](S s) -> double { return s.Page.HasViewport; }},
        {u"PAGE LANGUAGE"_s, [](S s) -> double { return s.Page.NamesLanguage; }},
        {u"PAGE CANONICAL"_s, [](S s) -> double { return s.Page.NamesCanonical; }},
        {u"FRAMES"_s, [](S s) -> double { return s.Page.HasFrames > 0; }},
        {u"CONTROLS"_s, [](S s) -> double { return s.Page.HasControls > 0; }},
        {u"JAVA"_s, [](S s) -> double { return s.Page.HasJava > 0; }},
        {u"VBSCRIPT"_s, [](S s) -> double { return s.Page.HasVBScript > 0; }},
        {u"HTML"_s, [](S s) -> double { return s.Page.HasHtmlTag; }},
        {u"HEAD"_s, [](S s) -> double { return s.Page.HasHeadTag; }},
        {u"BODY"_s, [](S s) -> double { return s.Page.HasBodyTag; }},
        {u"TITLE CHARACTERS"_s, [](S s) -> double { return s.Page.TitleLength.Characters; }},
        {u"TITLE WIDTH"_s, [](S s) -> double { return s.Page.TitleLength.Width; }},
        {u"META DESCRIPTION CHARACTERS"_s, [](S s) -> double { return s.Page.DescriptionLength.Characters; }},
        {u"META DESCRIPTION WIDTH"_s, [](S s) -> double { return s.Page.DescriptionLength.Width; }},
        {u"HEADING MAIN"_s, [](S s) -> double { return s.Page.HasMainHeading; }},
        {u"HEADING TEXTS"_s, [](S s) -> double { return !s.Page.WholeHeadings.trimmed().isEmpty(); }},
        {u"ALT PICTURES"_s, [](S s) -> double { return s.Page.Pictures; }},
        {u"ALT MISSING"_s, [](S s) -> double { return s.Page.PicturesWithoutAlt; }},
        {u"URL PAGES"_s, [](S s) -> double { return s.Page.LinksToPages; }},
        {u"TITLE PHRASE"_s, [](S s) -> double { return PhraseIn(s.Page, s.Page.AccumTitle); }},
        {u"META DESCRIPTION PHRASE"_s,
         [](S s) -> double { return PhraseIn(s.Page, s.Page.AccumMetaDescription); }},
        {u"HEADING PHRASE"_s, [](S s) -> double { return PhraseIn(s.Page, s.Page.WholeHeadings); }},
        {u"BODY TEXT PHRASE"_s, [](S s) -> double { return PhraseIn(s.Page, s.Page.Sentences); }},
    };
    const auto statistic = statistics.value(name);
    return statistic ? std::optional(statistic({*this, m_findings.Documents.MainDocument()})) : std::nullopt;
}

bool PageFacts::IsInFolder() const
{
    const QString domain = Trim(m_findings.Info.Page_DomainName);
    return domain.left(domain.size() - 1).contains(u'/');
}

float PageFacts::MeasuredStatistic(const QString &name) const
{
    if (name.contains("PROMINENCE"_L1))
        return ProminenceStatistic(name);

    int occurrences = 0;
    int repeats = 0;
    double frequency = 0; // thousands of thirds must still add up to whole phrases
    float words = 0;
    for (const CCriticDocumentArea &area : m_findings.Documents.MainDocument().Areas()) {
        const bool isMeant = !(area.AreaType() & CriticArea::Totals)
            && (name.contains("PAGE"_L1) || name.contains(UpperCaseText(CriticArea::Name(area.AreaType()))));
        for (const CCriticDocumentAreaDetail &detail : area.Details()) {
            repeats = qMax(repeats, detail.KeywordRepeatCount);
            if (isMeant) {
                ++occurrences;
                frequency += detail.FullMatchCount + detail.PartialMatchCount;
                words += detail.WordCount;
            }
        }
    }
    if (name.contains("FREQUENCY"_L1))
        return float(frequency);
    if (name.contains("WEIGHT"_L1))
        return 0; // only the totals have one
    if (name.contains("OCCURANCE"_L1))
        return float(occurrences);
    if (name.contains("KEYWORD REPEATS"_L1))
        return repeats == 1 ? 2 : float(repeats);
    return words;
}

/// "TITLE PROMINENCE", or with "FREQUENCY" or "WEIGHT" behind it: of all titles as one text.
float PageFacts::ProminenceStatistic(const QString &name) const
{
    const auto totals = CCriticAnalyzer::GetProminenceTotals(
        m_findings.Documents.MainDocument(), AreaTypeFromName(Trim(name.section("PROMINENCE"_L1, 0, 0))));
    if (name.contains("FREQUENCY"_L1))
        return totals.Frequency;
    if (name.contains("WEIGHT"_L1))
        return totals.Weight;
    return totals.Prominence == 1 ? 100 : totals.Prominence;
}

int PageFacts::AreaTypeFromName(const QString &name)
{
    for (int type = 1; type <= CriticArea::Keywords && !name.isEmpty(); type <<= 1) {
        if (SameText(name, CriticArea::Name(type)))
            return type;
    }
    return 0;
}

int PageFacts::KeywordPositionInDomain() const
{
    const CAnalyzerInfo &info = m_findings.Info;
    for (const QChar joiner : u" -_/"_s) {
        const QString joined = m_findings.Documents.MainDocument().SearchWords().replace(u' ', joiner);
        if (const int position = TextFunctions::InStr(info.Page_DomainName, joined, Qt::CaseInsensitive))
            return position;
    }
    return 0;
}

QString PageFacts::Address() const
{
    const CAnalyzerInfo &info = m_findings.Info;
    return info.Page_URLIn.isEmpty() ? info.Page_FilePath_Name : info.Page_URLIn;
}

bool PageFacts::HasKeywordInFileName() const
{
    return std::ranges::any_of(
        m_findings.Documents.MainDocument().Phrase().Words, [this](const QString &word) {
            return m_findings.Info.Page_FilePath_Name.contains(word, Qt::CaseInsensitive);
        });
}

QString PageFacts::DomainEnding() const
{
    const QString domain = Trim(m_findings.Info.Page_DomainName);
    return domain.mid(qMax(0, domain.lastIndexOf(u'.')));
}

QString PageFacts::FreeDomain() const
{
    QStringList hosts = GlobalModule::CriticKnowledge.GetText(u"FreeDomainName"_s).split(u',');
    hosts.removeLast(); // each entry ends in a comma
    for (const QString &entry : std::as_const(hosts)) {
        const QString host = Trim(entry);
        if (!host.isEmpty() && m_findings.Info.Page_DomainName.contains(host, Qt::CaseInsensitive))
            return host;
    }
    return {};
}
