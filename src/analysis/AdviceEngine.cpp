/*
 * Runs the critic's rules against the figures of one analysed page and passes the resulting pieces
 * of advice to a writer. For a section, Advise walks the rules in order: TakenForEngine chooses
 * them by engine, Test fills m_outcome from the first and then the second area, and AdviceText
 * turns rule and outcome into HTML. m_outcome is reset at the start of a section, not between
 * rules, so a field that no step overwrites still holds what an earlier rule left. The word total
 * and the frequency sums outlive a section and are taken by the rules on the whole page, so both
 * the order of the rules and the order of the sections affect the result.
 */
#include "analysis/AdviceEngine.h"

#include "analysis/AdviceFunctions.h"
#include "analysis/AdviceText.h"
#include "analysis/CriticFindings.h"
#include "core/GlobalModule.h"
#include "engines/DomainTexts.h"
#include "engines/EngineCatalogue.h"
#include "engines/URLModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/RunTimeError.h"
#include "platform/TextFunctions.h"

#include <QHash>
#include <QRegularExpression>

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;
using CommonProcs::MakeSafeName;
using GlobalModule::StringToDecimal;
using TextFunctions::SameText;
using TextFunctions::ToInt32;
using TextFunctions::Trim;

namespace {
// Has two uses: an area that a rule can name, and the area that Advise passes to Test for a rule
// taken without its engine being named.
const QString AlwaysDisplay = u"ALWAYSDISPLAY"_s;

/// Rules for engines of one kind: the item of the definition, and its value.
const QHash<QString, std::pair<QString, QString>> EngineFilters = {
    {u"ALWAYSFORCOUNTRY"_s, {u"Region"_s, {}}}, // the rule names the country
    {u"ALWAYSFORSE"_s, {u"Type"_s, u"1"_s}},
    {u"ALWAYSFORDIRECTORY"_s, {u"Type"_s, u"2"_s}},
    {u"ALWAYSFORPPC"_s, {u"Type"_s, u"3"_s}},
    {u"ALWAYSFORMETA"_s, {u"Type"_s, u"4"_s}},
    {u"ALWAYSFORSHOPPING"_s, {u"Type"_s, u"5"_s}},
    {u"ALWAYSFORGOOGLEALT"_s, {u"Type"_s, u"6"_s}},
    {u"ALWAYSFORREGIONAL"_s, {u"Region"_s, u"True"_s}},
    {u"ALWAYSFORNONREGIONAL"_s, {u"Region"_s, u"False"_s}},
};

/// The fields by which an engine's statistics say that it ignores an area.
const QHash<QString, QString> IgnoreSwitches = {
    {u"ALT"_s, u"GenerateNoAlts"_s},
    {u"COMMENT"_s, u"GenerateNoComments"_s},
    {u"LINK TEXT"_s, u"GenerateNoLinkText"_s},
    {u"META DESCRIPTION"_s, u"GenerateNoMetaDescription"_s},
    {u"META KEYWORDS"_s, u"GenerateNoMetaKeywords"_s},
    {u"URL"_s, u"GenerateNoURLs"_s},
};

/// The areas whose statistic either test looks up, and those of the first test alone.
const QStringList MeasuredAreas = {
    u"ALT"_s,    u"BODY"_s, u"BODY TEXT"_s, u"COMMENT"_s,       u"CONTROLS"_s,
    u"FRAMES"_s, u"HEAD"_s, u"HEADING"_s,   u"HIDDEN"_s,        u"HTML"_s,
    u"JAVA"_s,   u"META"_s, u"PAGE"_s,      u"LINK TEXT"_s,     u"META DESCRIPTION"_s,
    u"TITLE"_s,  u"URL"_s,  u"VBSCRIPT"_s,  u"META KEYWORDS"_s,
};
// Has to stay below MeasuredAreas, since the globals of one file are initialised in the order of
// their definitions.
const QStringList MeasuredFirstAreas = MeasuredAreas + QStringList{u"DOMAIN NAME"_s, u"KEYWORD"_s};

bool ContainsAny(const QString &text, std::initializer_list<QStringView> parts)
{
    return std::ranges::any_of(parts,
                               [&](QStringView part) { return text.contains(part, Qt::CaseInsensitive); });
}

// The dot belongs to each name: "index.htm" and "Default.asp" match, "indexes" does not.
bool NamesHomePage(const QString &address)
{
    return ContainsAny(address, {u"DEFAULT.", u"HOME.", u"INDEX."});
}

// Both sides get a comma, so that the last entry is found too and "Alpha" does not match an entry
// "Alpha Two". Blanks before a comma are dropped first: "Alpha , Beta" is searched as "Alpha,
// Beta,".
bool Names(const AdviceRule &rule, const QString &engine)
{
    static const QRegularExpression blanksAndComma(u" +,"_s);
    const QString engines = QString(rule.EngineList + u',').replace(blanksAndComma, u","_s);
    return engines.contains(engine + u',', Qt::CaseInsensitive);
}

/// One that no rule names, such as the user's own, gets the advice that holds for every engine.
QString EngineOfRules(const QString &engine, const QList<AdviceRule> &rules)
{
    const bool isKnown =
        std::ranges::any_of(rules, [&](const AdviceRule &rule) { return Names(rule, engine); });
    return isKnown ? engine : GenericEngineName();
}

// The first test's area and statistic, such as "TITLE WORDS". The checks look for parts of this
// key, and they use it for the second test as well.
QString RuleKey(const AdviceRule &rule)
{
    return UpperCaseText(rule.First.Area + u' ' + rule.First.Statistic);
}
} // namespace

// The members are initialised in the order of the header, so m_engine reads the rules before
// m_rules moves them away. The findings are held by reference and must outlive this object.
AdviceEngine::AdviceEngine(const CriticFindings &findings, QList<AdviceRule> rules)
    : m_findings(findings)
    , m_engine(EngineOfRules(findings.Engine(), rules))
    , m_rules(std::move(rules))
    , m_page(findings)
{
}

// Writes the rules that pass, then falls back on a rule found by its name when the engine was not
// named by a rule or nothing was written.
void AdviceEngine::Advise(Section section, const Writer &write)
{
    // Clears PopularityFound too, which holds for one section. The sums in m_wordsTotal and the
    // frequency members are left for later sections.
    m_outcome = {};
    bool engineNamed = false;
    bool advised = false;
    const auto advise = [&](const AdviceRule &rule) {
        if (const QString text = AdviceText::Assemble(rule, m_outcome, m_page); !text.isEmpty()) {
            write(text);
            advised = true;
        }
    };
    const auto testFrom = [&](QList<AdviceRule>::const_iterator rule) {
        for (; rule != m_rules.end(); ++rule) {
            const Taken taken = TakenForEngine(*rule);
            // Noted before the section is compared: a rule of another section that names the
            // engine is enough to make it known.
            engineNamed |= taken == Taken::ByName;
            // Test comes after the cheap conditions because it changes m_outcome and the running
            // sums; a rule for another engine or section must not touch them. Section's numbers
            // are compared with the rule's text, so they have to match the store. A rule with
            // {TRUE/FALSE} is written even when it does not apply, as its text has a branch for
            // either case.
            if (taken != Taken::No && rule->Primary == QString::number(int(section))
                && Test(*rule, taken == Taken::ByName ? UpperCaseText(rule->First.Area) : AlwaysDisplay)
                && (m_outcome.Applies || rule->Description.contains("{TRUE/FALSE}"_L1)))
                advise(*rule);
        }
    };

    testFrom(m_rules.begin());
    if (engineNamed && advised)
        return;
    const auto fallBack = std::ranges::find_if(m_rules, [&](const AdviceRule &rule) {
        return SameText(rule.Name, engineNamed ? u"CriticNoAdvice" : u"CriticNoEngine");
    });
    // Without such a rule the section ends with what has been written so far.
    if (fallBack == m_rules.end())
        return;
    // Written without a test: neither its section nor its engine or areas are looked at here.
    advise(*fallBack);
    testFrom(fallBack + 1);
}

// Decides by the first area alone. A filter that fits counts as ForAnyEngine, not as ByName, so it
// does not keep Advise from the "CriticNoEngine" rule.
AdviceEngine::Taken AdviceEngine::TakenForEngine(const AdviceRule &rule) const
{
    const QString area = UpperCaseText(rule.First.Area);
    if (area == AlwaysDisplay)
        return Taken::ForAnyEngine;
    // A brace without "@" fits no filter, so it is reported instead of being passed over. The
    // exception leaves Advise, and the rules behind this one are not tested.
    if (area.contains(u'{') && !area.contains("{@"_L1))
        throw RunTimeError(ErrorNumber::InvalidCall, u"AdviceEngine"_s,
                           u"Rule %1 has a malformed area."_s.arg(rule.Name));

    // Splits the area at "{@": "ALWAYSFORCOUNTRY{@FRANCE}" gives the filter "ALWAYSFORCOUNTRY" and
    // the rest "FRANCE}".
    if (const auto filter = EngineFilters.find(area.section("{@"_L1, 0, 0)); filter != EngineFilters.end()) {
        QString parameter = area.section("{@"_L1, 1);
        // Takes off the closing brace. A filter without a parameter leaves an empty text here, on
        // which chop does nothing.
        parameter.chop(1);
        const auto &[item, wanted] = *filter;
        return EngineValueMatches(item, wanted.isEmpty() ? parameter : wanted) ? Taken::ForAnyEngine
                                                                               : Taken::No;
    }
    return Names(rule, m_engine) ? Taken::ByName : Taken::No;
}

// Looks under the findings' engine and not under m_engine, so that an engine which no rule names
// is still judged by its own definition. "True" and "False" ask whether the item has a value at
// all; other texts are compared with the value.
bool AdviceEngine::EngineValueMatches(const QString &item, const QString &wanted) const
{
    const KeyedDataFile &definitions = GlobalModule::EngineDefinitionStore;
    const QString key = MakeSafeName(m_findings.Engine()) + item;
    if (wanted == u"True" || wanted == u"False")
        return definitions.HasValue(key) == (wanted == u"True");
    return SameText(definitions.GetText(key, u"1"_s), wanted);
}

// Clears what the previous rule may have set. The second area is reached only if the first was not
// left out, and it builds on the first one's Applies.
bool AdviceEngine::Test(const AdviceRule &rule, const QString &area)
{
    m_outcome.Advised = RuleOutcome::Trend::None;
    m_isLengthLimit = false;
    return TestFirstArea(rule, area) && (rule.Second.Area.isEmpty() || TestSecondArea(rule));
}

// The order is fixed: the statistic is stored first, since AreaApplies may read it; the comparison
// then works on Applies; CheckEngineArea comes last because it can only take advice away.
bool AdviceEngine::TestFirstArea(const AdviceRule &rule, const QString &area)
{
    if (IsIgnored(area))
        return false;
    const RuleStatistic &statistic = m_outcome.First.Statistic = FirstStatistic(rule, area);
    const bool isNothing = statistic.IsNumber() ? statistic.Number() == 0 : statistic.Text().isEmpty();
    // A text of a single character that is no number is neither nothing nor something, so neither
    // of the two switches takes it.
    const bool isSomething = statistic.IsNumber() ? statistic.Number() > 0 : statistic.Text().size() > 1;
    m_outcome.Applies = AreaApplies(rule, area) || (rule.WhenAreaDoesNotExist && isNothing)
        || (rule.WhenAreaExists && isSomething);

    if (ReadValue(rule, Which::First))
        Compare(rule, Which::First);
    CheckEngineArea(rule);
    return true;
}

// Applies still holds the first area's result here, and the "|=" adds to it before the conjunction
// is looked at.
bool AdviceEngine::TestSecondArea(const AdviceRule &rule)
{
    const QString area = UpperCaseText(rule.Second.Area);
    if (IsIgnored(area))
        return false;
    // An area that is neither measured nor the home page has the figure 0 and so counts as missing
    // below.
    const double statistic = MeasuredAreas.contains(area)
        ? m_page.GETSTATISTIC(rule, area, rule.Second.Statistic)
        : area == u"HOMEPAGE" && NamesHomePage(m_page.Address());
    m_outcome.Second.Statistic = statistic;
    m_outcome.Applies |= area == u"ALWAYSFORENGINE"
        || (area == u"MULTI-WORD KEYWORDS" && AreaApplies(rule, area))
        || (rule.WhenAreaDoesNotExist && statistic == 0) || (rule.WhenAreaExists && statistic > 0);

    if (ReadValue(rule, Which::Second)) {
        const bool needsBoth = SameText(rule.Conjunction, u"AND");
        // With AND, the exchange asks whether the rule applied so far and clears the answer, so
        // that the second comparison alone decides: true so far and 5 ">" 8 gives false. If it did
        // not apply, nothing is compared and it stays false. With OR, the comparison adds to the
        // result. Another conjunction skips it.
        if (needsBoth ? std::exchange(m_outcome.Applies, false) : SameText(rule.Conjunction, u"OR"))
            Compare(rule, Which::Second);
    }
    CheckEngineArea(rule);
    return true;
}

/// An area that the user left out was not measured, and so is not missing either.
bool AdviceEngine::IsIgnored(const QString &area) const
{
    // The area types are bits, so one mask holds the areas that were left out. The second half
    // also leaves out an area that the engine's statistics switch off; ALWAYSDISPLAY has no such
    // switch.
    return (PageFacts::AreaTypeFromName(area) & m_findings.Info.AnalysisAreasExcluded) != 0
        || (IgnoreSwitches.contains(area) && SameText(m_findings.Statistic(IgnoreSwitches[area]), u"YES"));
}

// Questions with yes or no come back as 1 or 0, so the comparisons and the exists switches work on
// them as on a count. An area not listed here, ALWAYSDISPLAY among them, gives the number 0.
RuleStatistic AdviceEngine::FirstStatistic(const AdviceRule &rule, const QString &area) const
{
    const QString &parameter = rule.First.Statistic;
    const QString address = m_page.Address();
    if (MeasuredFirstAreas.contains(area))
        return m_page.GETSTATISTIC(rule, area, parameter);
    if (area == u"HOMEPAGE")
        return NamesHomePage(address);
    if (area == u"PAGENAME")
        return m_page.HasKeywordInFileName();
    if (area == u"PAGENAMENOTHOME") {
        // The part behind the last slash: "host/shoes.htm" gives "shoes.htm" and a yes,
        // "host/index.htm" a no, and "host/shoes/" an empty name and a no.
        const QString name = address.section(u'/', -1);
        return name.contains(u'.') && !NamesHomePage(name);
    }
    if (area == u"SCRIPTINURL")
        return ContainsAny(address, {u"cgi-", u"&", u"?", u".PL", u".ASP"});
    // For this area the rule's compare field names the kind of area to search, while its statistic
    // field lists the texts.
    if (area == u"STRINGINAREA")
        return AdviceFunctions::CheckforStringinArea(m_page.UpperCaseSource(), parameter, rule.First.Compare);
    if (area == u"STRINGONPAGE")
        return AdviceFunctions::CheckforStringonPage(m_page.UpperCaseSource(), parameter);
    if (area == u"REPORTER") {
        const QString value = URLModule::GetEngineValue(MakeSafeName(m_findings.Engine()), parameter);
        // An empty value becomes the number 0, so that it counts as nothing and is compared as a
        // number.
        return value.isEmpty() ? RuleStatistic() : RuleStatistic(value);
    }
    if (area == u"SUBMITTER") {
        const EngineDefinition engine = m_findings.Definition();
        // The submitter's store may know the engine by another name, which its definition then
        // gives.
        const QString site =
            engine.Has(u"SubmitterName") ? engine.Text(u"SubmitterName") : m_findings.Engine();
        return RuleStatistic(GlobalModule::SubmitterEngineStore.GetText(MakeSafeName(site) + parameter));
    }
    return {};
}

/// For the areas that are a test by themselves.
bool AdviceEngine::AreaApplies(const AdviceRule &rule, const QString &area) const
{
    const CAnalyzerInfo &info = m_findings.Info;
    if (area == u"BACKGROUNDCOLOREDTEXT")
        return m_page.GETSTATISTIC(rule, u"HIDDEN TEXT"_s, {}) != 0;
    // For this area the special expression holds a domain ending instead of a format.
    if (area == u"BANNED DOMAINS")
        return SameText(m_page.DomainEnding(), Trim(rule.SpecialExpressionID));
    // Compares lengths in characters; a name exactly as long as the value does not apply.
    if (area == u"DOMAINNAMELIMIT")
        return MissionModule::GETROOTDOMAIN(info.Page_DomainName).size()
            > TextFunctions::Val(rule.First.Value);
    if (area == u"MULTI-WORD KEYWORDS")
        return m_findings.Analyzer.GetKeywordWordCount() > 1;
    if (area == u"STRINGINURL")
        return m_page.Address().endsWith(rule.First.Statistic);
    // Reads the statistic that TestFirstArea has just stored, so it must not run before that.
    if (area == u"SUBMITTER")
        return !m_outcome.First.Statistic.Text().isEmpty();
    // The three locations are joined, so one of the signs in whichever of them is enough.
    if (area == u"?INURL")
        return ContainsAny(info.Page_URLIn + info.Page_FilePath_Name + info.Page_OriginalLocation,
                           {u"?", u"$", u"="});
    return area == AlwaysDisplay || area == u"ALWAYSFORENGINE";
}

/// A value is a number, or "{field}" of the engine's statistics with a number to add. False
/// when there is none to compare with.
bool AdviceEngine::ReadValue(const AdviceRule &rule, Which which)
{
    // References into m_outcome: what is changed here is also what the rule's text shows later.
    auto &[statistic, value] = Figures(which);
    QString text = (which == Which::First ? rule.First : rule.Second).Value;
    double offset = 0;
    // Takes "{field}-5" apart into the field and the offset -5; a statistic of 60 then gives 55.
    if (text.contains(u'{')) {
        const QString field = text.section(u'{', 1).section(u'}', 0, 0);
        // Tells CheckEngineArea to leave the rule alone. With two values in braces, the one read
        // last decides.
        m_isLengthLimit = field.contains("MAX LENGTH"_L1, Qt::CaseInsensitive);
        offset = StringToDecimal(text.section(u'}', 1));
        text = m_findings.Statistic(field);
    }
    value = StringToDecimal(text) + offset;
    // Both sides are brought to the precision of the report, so that two percentages that look
    // equal there also compare as equal.
    if (rule.IsPercentage()) {
        statistic = AdviceFunctions::AsShownPercentage(statistic.Number());
        value = AdviceFunctions::AsShownPercentage(value);
    }

    const QString key = RuleKey(rule);
    // Rules on the words of an area add up their values, and the rule on the whole page takes the
    // sum in place of its own value: 8 for "TITLE WORDS" and 20 for "HEADING WORDS" make 28 for
    // "PAGE WORDS". That key contains " WORDS" too, so it has to be asked for first. Taking the
    // sum empties it for the next round.
    if (key.contains("PAGE WORDS"_L1))
        value = std::exchange(m_wordsTotal, 0);
    else if (key.contains(" WORDS"_L1))
        m_wordsTotal = ToInt32(m_wordsTotal + value);
    // Also false for a field whose statistic is empty. The value and the sums have been changed by
    // then all the same.
    return !text.isEmpty();
}

// The frequency test and a completed range test set Applies anew, whereas {PROMRANGE} and the
// plain operators can only turn it on.
void AdviceEngine::Compare(const AdviceRule &rule, Which which)
{
    const AdviceRule::Test &test = which == Which::First ? rule.First : rule.Second;
    const auto &[statistic, value] = Figures(which);
    const QString comparison = UpperCaseText(test.Compare);
    if (comparison == u"{FREQ>.49}")
        m_outcome.Applies = StringToDecimal(m_findings.Statistic(test.Area + u" Frequency"_s)) > 0.49;
    else if (comparison == u"{RANGE}")
        RangeTest(rule, which);
    else if (comparison == u"{PROMRANGE}")
        m_outcome.Applies |=
            which == Which::First && Certainty(rule, test.Area) > 0 && statistic.Number() < value;
    else
        m_outcome.Applies |= statistic.Holds(comparison, value);
}

/// The advice applies outside the range that the engine's deviation spans around the value.
void AdviceEngine::RangeTest(const AdviceRule &rule, Which which)
{
    auto &[statistic, value] = Figures(which);
    // Without a positive whole value there is no range, and Applies stays as it was.
    if (ToInt32(value) <= 0) {
        value = 0;
        return;
    }
    const QString &area = (which == Which::First ? rule.First : rule.Second).Area;
    const int certainty = Certainty(rule, area);
    const double deviation =
        StringToDecimal(m_findings.Statistic(area + u' ' + rule.First.Statistic + u" StdDev"_s));
    // The certainty is a divisor below, and without a deviation the range would have no width.
    if (certainty <= 0 || deviation <= 0)
        return;

    // A higher certainty narrows the range: value 20, deviation 6 and certainty 2 give 17 to 23. A
    // measured 15 is then too little, while 17 and 23 themselves are fine.
    int &low = m_outcome.Low = ToInt32(value - deviation / certainty);
    int &high = m_outcome.High = ToInt32(value + deviation / certainty);
    // Keeps 0 outside the range: value 3, deviation 8 and certainty 2 give -1 to 7, which becomes
    // 1 to 7. The value that the text shows becomes 1 as well.
    if (low < 1)
        value = low = 1;
    // The page as a whole takes the summed limits of the earlier frequency rules: 1 to 3 and 2 to
    // 6 make 3 to 9. Its key contains "FREQUENCY" as well, so it is asked for first. A rule that
    // returned above has added nothing.
    if (const QString key = RuleKey(rule); key.contains("PAGE FREQUENCY"_L1)) {
        low = std::exchange(m_frequencyLowSum, 0);
        high = std::exchange(m_frequencyHighSum, 0);
    } else if (key.contains("FREQUENCY"_L1)) {
        m_frequencyLowSum += low;
        m_frequencyHighSum += high;
    }

    const int measured = ToInt32(statistic.Number());
    m_outcome.Applies = measured < low || measured > high;
    // The trend describes the first figure, so a range test of the second one leaves it alone.
    if (m_outcome.Applies && which == Which::First)
        m_outcome.Advised = measured < low ? RuleOutcome::Trend::Increase : RuleOutcome::Trend::Decrease;
}

// Prefers the certainty of area and statistic together, such as "TITLE FREQUENCY Certainty", and
// takes the area's own when that is 0. The callers treat 0 as no certainty.
int AdviceEngine::Certainty(const AdviceRule &rule, const QString &area) const
{
    const auto of = [this](const QString &subject) {
        return TextFunctions::LeadingInt(m_findings.Statistic(subject + u" Certainty"_s));
    };
    const int ofStatistic = of(Trim(RuleKey(rule)));
    return ofStatistic != 0 ? ofStatistic : of(area);
}

// Can only withdraw advice. A limit of the engine holds however seldom its top pages use the area,
// so such rules are spared.
void AdviceEngine::CheckEngineArea(const AdviceRule &rule)
{
    if (m_outcome.Applies && !m_isLengthLimit)
        m_outcome.Applies = RuleAppliesToEngineArea(RuleKey(rule));
}

/// No advice on the measures of an area that the engine ignores or its top pages hardly use.
bool AdviceEngine::RuleAppliesToEngineArea(const QString &ruleKey) const
{
    // The first area found in the key decides, and the loop does not look further.
    static const std::pair<QString, QString> frequencyFields[] = {
        {u"META KEYWORDS"_s, u"Meta Keywords Frequency"_s},
        {u"COMMENT"_s, u"Comments Frequency"_s},
        {u"META DESCRIPTION"_s, u"Meta Description Frequency"_s},
        {u"ALT"_s, u"Alt Frequency"_s},
        {u"HEADING"_s, u"Heading Frequency"_s},
    };
    for (const auto &[area, field] : frequencyFields) {
        if (!ruleKey.contains(area))
            continue;
        const QString measure = QString(ruleKey).remove(area); // "KEYWORDS" is no word count
        const bool isIgnored = SameText(m_findings.Statistic(IgnoreSwitches.value(area)), u"YES");
        // These measures need an area that is in use, so a frequency below 1 rules them out, even
        // if the area is not switched off.
        if (ContainsAny(measure, {u"PROMINENCE", u"WEIGHT", u"WORDS"}))
            return !isIgnored && TextFunctions::LeadingInt(m_findings.Statistic(field)) >= 1;
        // A frequency falls away only with an ignored area; other measures, such as a length,
        // stay.
        return !isIgnored || !measure.contains("FREQUENCY"_L1);
    }
    return true;
}

RuleOutcome::Figures &AdviceEngine::Figures(Which which)
{
    return which == Which::First ? m_outcome.First : m_outcome.Second;
}
