#include "engines/EngineText.h"

#include "core/MissionTexts.h"
#include "core/modHTMLCharEncoding.h"
#include "engines/RuleLines.h"
#include "platform/CommonModule.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using CommonModule::UpperCaseText;

namespace {

const QString ReplaceMarker = u"{@REPLACE}"_s;

/// A rule's text and what replaces it.
struct Replacement {
    QString Find; ///< in upper case
    QString With;
};

Replacement SplitReplacement(const QString &rule)
{
    const QString upper = UpperCaseText(rule);
    const qsizetype marker = upper.indexOf(ReplaceMarker);
    if (marker < 0)
        return {upper, {}};
    return {upper.left(marker), rule.mid(marker + ReplaceMarker.size())};
}

/// Replaces parts of a text from left to right; a replacement is never searched again.
class Rewriter {
public:
    explicit Rewriter(const QString &text)
        : m_text(text)
        , m_upper(UpperCaseText(text))
    {
    }

    const QString &Upper() const { return m_upper; }
    void Replace(qsizetype begin, qsizetype end, const QString &replacement)
    {
        m_newText += QStringView(m_text).mid(m_done, begin - m_done);
        m_newText += replacement;
        m_newUpper += QStringView(m_upper).mid(m_done, begin - m_done);
        m_newUpper += UpperCaseText(replacement);
        m_done = end;
    }
    /// Makes the text so far the one that the next rule works on.
    void Finish()
    {
        if (m_done == 0 && m_newText.isEmpty())
            return;
        Replace(m_text.size(), m_text.size(), {});
        m_text = std::exchange(m_newText, {});
        m_upper = std::exchange(m_newUpper, {});
        m_done = 0;
    }
    const QString &Text() const { return m_text; }

private:
    QString m_text;
    QString m_upper;
    QString m_newText;
    QString m_newUpper;
    qsizetype m_done = 0;
};

void ApplyBlockRule(Rewriter &text, const QString &start, const Replacement &end)
{
    const QString &upper = text.Upper();
    if (start.isEmpty()) { // everything through the last end marker
        if (const qsizetype last = upper.lastIndexOf(end.Find); last >= 0)
            text.Replace(0, last + end.Find.size(), end.With);
        return;
    }
    for (qsizetype begin = upper.indexOf(start); begin >= 0;) {
        // The end may begin inside the start marker, for which definitions allow.
        const qsizetype place = upper.indexOf(end.Find, begin + 1);
        if (place < 0)
            return;
        text.Replace(begin, place + end.Find.size(), end.With);
        begin = upper.indexOf(start, place + end.Find.size());
    }
}

} // namespace

namespace MissionModule {

QString ApplyStripBlockRules(const QString &rules, const QString &text)
{
    if (rules.isEmpty() || text.isEmpty())
        return text;
    Rewriter result(text);
    for (const QString &rule : RuleLines::All(rules)) {
        const QStringList parts = rule.split(RuleLines::Separator);
        if (parts.size() < 2)
            continue;
        Replacement end = SplitReplacement(ExpandCharCodes(parts[1]));
        if (end.Find.isEmpty())
            continue;
        ApplyBlockRule(result, UpperCaseText(ExpandCharCodes(parts[0])), end);
        result.Finish();
    }
    return result.Text();
}

QString ApplyStripStringRules(const QString &rules, const QString &text)
{
    if (rules.isEmpty() || text.isEmpty())
        return text;
    Rewriter result(text);
    for (const QString &line : RuleLines::UpToEmpty(rules)) {
        const Replacement rule = SplitReplacement(line);
        if (rule.Find.isEmpty())
            continue;
        for (qsizetype place = result.Upper().indexOf(rule.Find); place >= 0;) {
            const qsizetype end = place + rule.Find.size();
            result.Replace(place, end, rule.With);
            place = result.Upper().indexOf(rule.Find, end);
        }
        result.Finish();
    }
    return result.Text();
}

QString GetTextBetween(const QString &text, const QString &startMarker, const QString &endMarker)
{
    const qsizetype start = text.indexOf(startMarker);
    if (start < 0)
        return {};
    const qsizetype begin = start + startMarker.size();
    const qsizetype end = endMarker.isEmpty() ? text.size() : text.indexOf(endMarker, begin);
    return end < 0 ? QString() : text.mid(begin, end - begin);
}

void EmptyIframes(QString &text)
{
    Rewriter result(text);
    const QString &upper = result.Upper();
    qsizetype from = 0;
    while (true) {
        const qsizetype frame = upper.indexOf("<IFRAME"_L1, from);
        const qsizetype tagEnd = frame < 0 ? -1 : upper.indexOf(u'>', frame);
        const qsizetype close = tagEnd < 0 ? -1 : upper.indexOf("</IFRAME"_L1, tagEnd);
        if (close < 0)
            break;
        result.Replace(tagEnd + 1, close, {});
        from = close;
    }
    result.Finish();
    text = result.Text();
}

QString DecodeAttributeText(const QString &text)
{
    return modHTMLCharEncoding::DecodeHtmlEntities(text).replace("&amp;"_L1, "&"_L1);
}

QString ParseBlock(const QString &text, const QString &startMarker, const QString &endMarker, bool exclude)
{
    const QString upper = UpperCaseText(text);
    const QString start = UpperCaseText(startMarker);
    const QString end = UpperCaseText(endMarker);
    qsizetype begin = upper.indexOf(start);
    if (begin < 0)
        return {};
    if (exclude)
        begin += start.size();
    qsizetype stop = end.isEmpty() ? -1 : upper.indexOf(end, begin);
    if (stop >= 0)
        stop += exclude ? 1 : end.size() + 1;
    QString block = TextFunctions::Trim(text.mid(begin, stop < 0 ? -1 : stop - begin));
    return block.replace(u'\n', u' ').remove(u'\r');
}

} // namespace MissionModule
