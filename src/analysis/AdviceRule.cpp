/*
 * Loads the critic's rules from their store and holds the figures that the rules compare. ReadAll
 * copies the records into plain structures, so the rules can be used without the store afterwards.
 * RuleStatistic keeps a figure both as text and as number, and Holds picks the one that suits both
 * sides.
 */
#include "analysis/AdviceRule.h"

#include "core/GlobalModule.h"
#include "platform/Localisation.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;

namespace {
AdviceRule CurrentRule(const CDataStore &store)
{
    const auto field = [&](const QString &name) { return store.GetRecordValue(name); };
    const auto isYes = [&](const QString &name) { return field(name).startsWith(u'Y', Qt::CaseInsensitive); };
    // The fields of the two tests differ by the digit at their end: "Area1" belongs to the first,
    // "Area2" to the second.
    const auto test = [&](QChar number) {
        return AdviceRule::Test{field(u"Area"_s + number), field(u"Statistic"_s + number),
                                field(u"Compare"_s + number), field(u"Value"_s + number)};
    };
    // Designated initialisers must follow the order of the members in AdviceRule. The section is
    // trimmed because AdviceEngine compares it as exact text.
    return {.Name = store.RecordName(),
            .Primary = TextFunctions::Trim(field(u"Primary"_s)),
            .First = test(u'1'),
            .Second = test(u'2'),
            .Conjunction = field(u"Conjunction"_s),
            .EngineList = field(u"EngineList"_s),
            .WhenAreaExists = isYes(u"WhenAreaExists"_s),
            .WhenAreaDoesNotExist = isYes(u"WhenAreaDoesNotExist"_s),
            .SpecialExpressionID = field(u"SpecialExpressionID"_s),
            .Description = field(u"Description"_s),
            .HelpUrl = field(u"HelpUrl"_s),
            .HelpLinkText = field(u"HelpLinkText"_s)};
}
} // namespace

// Moves the store's current record, so a position that the caller still needs is lost.
QList<AdviceRule> AdviceRule::ReadAll(CDataStore &store)
{
    QList<AdviceRule> rules;
    for (store.FirstRecord(); !store.BadRecord(); store.NextRecord())
        rules.append(CurrentRule(store));
    store.FirstRecord();
    return rules;
}

// Fifteen digits hide the noise of binary fractions: 0.1 + 0.2 is written as "0.3".
RuleStatistic::RuleStatistic(double number)
    : m_text(QString::number(number, 'g', 15))
    , m_number(number)
{
}

// A result other than 0 proves a number; for 0 the text itself has to be asked, since an
// unreadable text gives 0 too. m_number is declared before m_isNumber and so is ready here.
RuleStatistic::RuleStatistic(const QString &text)
    : m_text(text)
    , m_number(GlobalModule::StringToDecimal(text))
    , m_isNumber(m_number != 0 || TextFunctions::IsNumeric(text))
{
}

// Both ways of comparing come down to the sign of one value. If one side is no number, the texts
// of both are compared. An operator not listed, such as "<=", never holds.
bool RuleStatistic::Holds(const QString &comparison, const RuleStatistic &other) const
{
    const double order = m_isNumber && other.m_isNumber ? m_number - other.m_number
                                                        : TextServices::CompareText(m_text, other.m_text, 1);
    return (comparison == u">" && order > 0) || (comparison == u">=" && order >= 0)
        || (comparison == u"<" && order < 0) || (comparison == u"=" && order == 0)
        || (comparison == u"<>" && order != 0);
}
