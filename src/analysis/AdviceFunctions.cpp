/*
 * Answers questions about a page's source and formats or reshapes pieces of advice, with no state
 * but pattern tables built once. The two searches split their wanted texts alike; the one within
 * an area first cuts out that area's texts by a pattern and strips their tags. The percentage
 * functions go through the report's own formatting and back, so that comparisons see the figures a
 * reader sees. The rest serves the assembly of a rule's text.
 */
#include "analysis/AdviceFunctions.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/ResourceLib.h"
#include "platform/TextFunctions.h"
#include "reports/ReportTexts.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace AdviceFunctions {
namespace {
/// An area's text in a page in capitals, as the first group.
struct AreaPattern {
    QString Area;
    QRegularExpression Text;
};

// The patterns are case-sensitive and written in capitals, so the page must come in capitals too.
// The dot also matches line breaks, so a comment or heading may run over several lines.
const QList<AreaPattern> &AreaPatterns()
{
    // The "(?|" gives its three alternatives, in double quotes, in single quotes and bare, the
    // same group number, so the caller can read group 1 whichever was used.
    const QString value = uR"re(\s*=\s*(?|"([^"]*)"|'([^']*)'|([^\s>"']+)))re"_s;
    const auto pattern = [](const QString &text) {
        return QRegularExpression(text, QRegularExpression::DotMatchesEverythingOption);
    };
    const auto metaTag = [&](const QString &name) {
        // The lookahead checks NAME without moving on, so CONTENT may stand before or behind it in
        // the tag.
        return pattern(uR"(<META\b(?=[^>]*?\sNAME\s*=\s*["']?%1\b)[^>]*?\sCONTENT)"_s.arg(name) + value);
    };
    static const QList<AreaPattern> patterns = {
        {u"META KEYWORDS"_s, metaTag(u"KEYWORDS"_s)},
        {u"META DESCRIPTION"_s, metaTag(u"DESCRIPTION"_s)},
        {u"TITLE"_s, pattern(u"<TITLE\\b[^>]*>([^<]*)"_s)},
        {u"LINK TEXT"_s, pattern(u"<A\\s[^>]*>(.*?)</A"_s)},
        {u"URL"_s, pattern(u"<A\\b[^>]*?\\sHREF"_s + value)},
        {u"ALT"_s, pattern(u"<IMG\\b[^>]*?\\sALT"_s + value)},
        {u"COMMENT"_s, pattern(u"<!--(.*?)-->"_s)},
        {u"HEADING"_s, pattern(u"<H[1-6]\\b[^>]*>(.*?)</H[1-6]"_s)},
    };
    return patterns;
}

/// As a reader sees it.
QString WithoutTags(QString text)
{
    // A tag leaves no blank behind: "<B>RED</B>SHOES" becomes "REDSHOES". The entity is in
    // capitals because the page is.
    static const QRegularExpression tag(u"<[^>]*>"_s);
    return text.remove(tag).replace("&NBSP;"_L1, " "_L1).simplified();
}

/// In upper case, up to the first empty one.
QStringList SearchTexts(const QString &texts)
{
    // "a|b||c" gives "A" and "B". Without an empty item indexOf returns -1, for which mid takes
    // the whole list. An empty text gives an empty list, which matters because an empty item would
    // be found in every page.
    const QStringList items = UpperCaseText(texts).split(u'|');
    return items.mid(0, items.indexOf(QString()));
}

} // namespace

bool CheckforStringonPage(QStringView page, const QString &texts)
{
    return std::ranges::any_of(SearchTexts(texts), [&](const QString &text) { return page.contains(text); });
}

bool CheckforStringinArea(const QString &page, const QString &texts, const QString &area)
{
    const QString name = UpperCaseText(TextFunctions::Trim(area));
    const auto pattern = std::ranges::find(AreaPatterns(), name, &AreaPattern::Area);
    // An area without a pattern counts as not containing the text.
    if (pattern == AreaPatterns().end())
        return false;
    const QStringList wanted = SearchTexts(texts);
    for (const QRegularExpressionMatch &match : pattern->Text.globalMatch(page)) {
        const QString found = WithoutTags(match.captured(1));
        const auto holds = [&](const QString &text) {
            const bool isEnding = name == u"URL" && text.size() < 6 && text.startsWith(u'.');
            return isEnding ? found.endsWith(text) : found.contains(text);
        };
        if (std::ranges::any_of(wanted, holds))
            return true;
    }
    return false;
}

double UNFIXPERCENT(const QString &percentage)
{
    // "5.3%" is cut to "5.3" and read as "5.3e-2"; without the sign the whole text is taken.
    const QString number = percentage.section(CommonModule::GetLocalizedText(12227, u"%"_s), 0, 0);
    // By the exponent, so that 5.3 becomes the same number as a rule's .053.
    return GlobalModule::StringToDecimal(TextFunctions::Trim(number) + u"e-2"_s);
}

// Writes the ratio as text and reads it back, so the rounding is FixPercent's own and need not be
// repeated here.
double AsShownPercentage(double ratio)
{
    return UNFIXPERCENT(GlobalModule::FixPercent(ratio, true));
}

QString FixDecimals(double value)
{
    const QString text = ReportTexts::FormatDecimals(value);
    return text.isEmpty() ? u"0"_s : text;
}

QString WholeNumber(double value)
{
    // With the default rounding mode 2.5 becomes "2" and 3.5 becomes "4".
    return QString::number(std::llrint(value));
}

// A block must be open: the text so far is cut back to its last opening marker, and the rest loses
// everything up to the closing that belongs to it.
void StripOptionalBlock(QString &written, QString &rest)
{
    // Left without its closing brace, so that blocks with a condition count as openings too.
    constexpr auto Opening = "{OPTIONAL"_L1;
    constexpr auto Closing = "{/OPTIONAL}"_L1;
    written.truncate(written.lastIndexOf(Opening));

    qsizetype at = 0;
    for (int depth = 1; depth > 0;) {
        const qsizetype closing = rest.indexOf(Closing, at, Qt::CaseInsensitive);
        // A block that is never closed takes the whole rest with it.
        if (closing < 0)
            return rest.clear();
        // Adds the blocks opened before this closing and takes off the one it closes. In
        // "a{OPTIONAL}b{/OPTIONAL}c{/OPTIONAL}d" the first closing leaves the depth at 1 and the
        // second brings it to 0, so "d" remains.
        depth += QStringView(rest).mid(at, closing - at).count(Opening, Qt::CaseInsensitive) - 1;
        at = closing + Closing.size();
    }
    rest.remove(0, at);
}

QString JoinListWithAnd(const QString &list)
{
    const qsizetype last = list.lastIndexOf(u',');
    if (last < 0 || !IsEnglish())
        return list;
    const QString before = list.left(last);
    const QString after = list.mid(last + 1);
    // "A, B" becomes "A and B", and "A, B, C" becomes "A, B, and C". A blank is added only if the
    // list had none behind its last comma.
    return before + (before.contains(u',') ? u", and"_s : u" and"_s)
        + (after.startsWith(u' ') ? u""_s : u" "_s) + after;
}

bool IsEnglish()
{
    // 1033 is the locale of US English; other kinds of English do not count.
    return ResourceLib::Language().Lcid() == 1033;
}
} // namespace AdviceFunctions
