#include "core/TagReader.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

bool IsWhite(QChar character)
{
    return character == u' ' || character == u'\t' || character == u'\r' || character == u'\n';
}

qsizetype SkipWhite(QStringView text, qsizetype at)
{
    while (at < text.size() && IsWhite(text[at]))
        ++at;
    return at;
}

qsizetype FindWhite(QStringView text, qsizetype at)
{
    while (at < text.size() && !IsWhite(text[at]))
        ++at;
    return at;
}

bool IsQuote(QChar character)
{
    return character == u'"' || character == u'\'';
}

/// Whether `opening`, such as "<script", stands there with the whole name of its tag.
bool IsTagAt(QStringView text, qsizetype at, QLatin1StringView opening)
{
    const QStringView rest = text.mid(at + opening.size());
    return text.sliced(at).startsWith(opening, Qt::CaseInsensitive)
        && (rest.isEmpty() || IsWhite(rest[0]) || rest[0] == u'>' || rest[0] == u'/');
}

/// The place behind the comment or script that begins there; `start` itself when none does.
qsizetype SkipHidden(QStringView text, qsizetype start)
{
    if (text.sliced(start).startsWith("<!--"_L1)) {
        const qsizetype mark = text.indexOf("-->"_L1, start + 2); // "<!-->" is a whole comment
        return mark < 0 ? text.size() : mark + 3;
    }
    if (!IsTagAt(text, start, "<script"_L1))
        return start;
    qsizetype at = start;
    do
        at = text.indexOf("</"_L1, at + 1);
    while (at >= 0 && !IsTagAt(text, at, "</script"_L1));
    return at < 0 ? text.size() : at + 2;
}

/// The place behind the attribute value that begins there. A quote that is never closed counts
/// as any other character.
qsizetype SkipValue(QStringView text, qsizetype at)
{
    if (at < text.size() && IsQuote(text[at])) {
        if (const qsizetype quote = text.indexOf(text[at], at + 1); quote >= 0)
            return quote + 1;
    }
    while (at < text.size() && !IsWhite(text[at]) && text[at] != u'>')
        ++at;
    return at;
}

} // namespace

TagReader::TagReader(const QString &page)
    : m_page(page)
{
    for (qsizetype at = page.indexOf(u'\n'); at >= 0; at = page.indexOf(u'\n', at + 1))
        m_lineFeeds.append(at);
    BlankCommentsAndScripts();
}

/// In one pass, since each may hold what begins the other.
void TagReader::BlankCommentsAndScripts()
{
    for (qsizetype start = m_page.indexOf(u'<'); start >= 0; start = m_page.indexOf(u'<', start + 1))
        std::fill_n(m_page.begin() + start, SkipHidden(m_page, start) - start, u' ');
}

bool TagReader::Next(const QString &tag)
{
    for (;;) {
        const qsizetype start = m_page.indexOf(u'<' + tag, m_next, Qt::CaseInsensitive);
        if (start < 0)
            return false;
        m_end = EndOfElement(start);
        m_next = m_end + 1;
        m_attributes = qMin(FindWhite(m_page, start + 1), m_end);
        if (m_attributes - start - 1 == tag.size())
            return true;
    }
}

/// A quote counts only where it opens a value: a stray one must not swallow the rest of the page.
qsizetype TagReader::EndOfElement(qsizetype start) const
{
    qsizetype at = start;
    while (at < m_page.size() && m_page[at] != u'>')
        at = m_page[at] == u'=' ? SkipValue(m_page, SkipWhite(m_page, at + 1)) : at + 1;
    return at;
}

TagReader::Value TagReader::Attribute(const QString &name) const
{
    const QStringView element = QStringView(m_page).first(m_end);
    for (qsizetype at = SkipWhite(element, m_attributes); at < m_end;) {
        if (IsQuote(element[at])) {
            at = SkipWhite(element, at + 1);
            continue;
        }
        const qsizetype nameStart = at;
        while (at < m_end && element[at] != u'=' && !IsWhite(element[at]))
            ++at;
        const QStringView attribute = element.sliced(nameStart, at - nameStart);
        at = SkipWhite(element, at);
        if (at == m_end || element[at] != u'=')
            break;

        at = SkipWhite(element, at + 1);
        const qsizetype end = SkipValue(element, at);
        const auto isEdge = [&](qsizetype place) {
            return IsWhite(element[place]) || IsQuote(element[place]);
        };
        qsizetype first = at;
        qsizetype last = end;
        while (first < last && isEdge(first))
            ++first;
        while (last > first && isEdge(last - 1))
            --last;
        if (last > first && attribute.compare(name, Qt::CaseInsensitive) == 0)
            return {element.sliced(first, last - first).toString(), first};
        at = SkipWhite(element, end);
    }
    return {};
}

int TagReader::LineOf(qsizetype position) const
{
    const auto behind = std::lower_bound(m_lineFeeds.begin(), m_lineFeeds.end(), position);
    return int(behind - m_lineFeeds.begin()) + 1;
}
