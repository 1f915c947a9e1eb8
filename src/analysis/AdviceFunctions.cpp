#include "analysis/AdviceFunctions.h"

#include "core/GlobalModule.h"
#include "platform/CommonModule.h"
#include "platform/ResourceLib.h"
#include "platform/TextFunctions.h"
#include "reports/ReportTexts.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace AdviceFunctions {
namespace {
/// Where the text of an area stands: behind the opener and the mark that follows it.
struct AreaMarks {
    QStringView Area;
    QStringView Opener;
    QStringView Mark;
    QStringView Closer;
    int Skipped = 0; ///< characters between the opener and the text
};
constexpr AreaMarks Areas[] = {
    {u"META KEYWORDS", u"<META", u"\"KEYWORDS\"", u">"},
    {u"META DESCRIPTION", u"<META", u"\"DESCRIPTION\"", u">"},
    {u"TITLE", u"<TITLE", u"", u"<"},
    {u"LINK TEXT", u"<A HREF", u">", u"<"},
    {u"URL", u"<A HREF", u"\"", u"\""},
    {u"ALT", u"<IMG", u"ALT=\"", u"\""},
    {u"COMMENT", u"<!--", u"", u"-->"},
    {u"HEADING", u"<H", u"", u"</H", 2},
};

/// In upper case, up to the first empty one.
QStringList SearchTexts(const QString &texts)
{
    const QStringList items = UpperCaseText(texts).split(u'|');
    return items.mid(0, items.indexOf(QString()));
}

bool AreaHolds(QStringView page, const AreaMarks &marks, const QString &text)
{
    const bool isEnding = marks.Area == u"URL" && text.size() < 6 && text.startsWith(u'.');
    for (qsizetype at = page.indexOf(marks.Opener); at >= 0; at = page.indexOf(marks.Opener, at)) {
        const QStringView tag = page.mid(at, 5);
        at += marks.Opener.size();
        if (tag == u"<HTML" || tag == u"<HEAD")
            continue;
        const qsizetype mark = page.indexOf(marks.Mark, at);
        if (mark < 0)
            return false;
        const qsizetype closer = page.indexOf(marks.Closer, mark + marks.Mark.size());
        at = closer < 0 ? page.size() : closer;
        const QStringView part = page.left(at).mid(mark + marks.Mark.size() + marks.Skipped);
        if (isEnding ? part.endsWith(text) : part.contains(text))
            return true;
    }
    return false;
}
} // namespace

bool CheckforStringonPage(QStringView page, const QString &texts)
{
    return std::ranges::any_of(SearchTexts(texts), [&](const QString &text) { return page.contains(text); });
}

bool CheckforStringinArea(QStringView page, const QString &texts, const QString &area)
{
    const QString name = UpperCaseText(TextFunctions::Trim(area));
    const AreaMarks *marks = std::ranges::find(Areas, QStringView(name), &AreaMarks::Area);
    return marks != std::end(Areas) && std::ranges::any_of(SearchTexts(texts), [&](const QString &text) {
               return AreaHolds(page, *marks, text);
           });
}

double UNFIXPERCENT(const QString &percentage)
{
    const QString number = percentage.section(CommonModule::GetLocalizedText(12227, u"%"_s), 0, 0);
    // By the exponent, so that 5.3 becomes the same number as a rule's .053.
    return GlobalModule::StringToDecimal(TextFunctions::Trim(number) + u"e-2"_s);
}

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
    return QString::number(std::llrint(value));
}

void StripOptionalBlock(QString &written, QString &rest)
{
    constexpr auto Opening = "{OPTIONAL"_L1;
    constexpr auto Closing = "{/OPTIONAL}"_L1;
    written.truncate(written.lastIndexOf(Opening));

    qsizetype at = 0;
    for (int depth = 1; depth > 0;) {
        const qsizetype closing = rest.indexOf(Closing, at, Qt::CaseInsensitive);
        if (closing < 0)
            return rest.clear();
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
    return before + (before.contains(u',') ? u", and"_s : u" and"_s)
        + (after.startsWith(u' ') ? u""_s : u" "_s) + after;
}

bool IsEnglish()
{
    return ResourceLib::Language().Lcid() == 1033;
}
} // namespace AdviceFunctions
