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

} // namespace

TagReader::TagReader(const QString &page)
    : m_page(page)
{
    for (qsizetype at = page.indexOf(u'\n'); at >= 0; at = page.indexOf(u'\n', at + 1))
        m_lineFeeds.append(at);
    Blank(u"<!--"_s, u"-->"_s);
    Blank(u"<script "_s, u"</script>"_s);
    Blank(u"<script>"_s, u"</script>"_s);
}

void TagReader::Blank(const QString &opening, const QString &closing)
{
    qsizetype start = m_page.indexOf(opening, 0, Qt::CaseInsensitive);
    while (start >= 0) {
        const qsizetype mark = m_page.indexOf(closing, start + opening.size(), Qt::CaseInsensitive);
        const qsizetype end = mark < 0 ? m_page.size() : mark + closing.size();
        std::fill(m_page.begin() + start, m_page.begin() + end, u' ');
        start = m_page.indexOf(opening, end, Qt::CaseInsensitive);
    }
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

qsizetype TagReader::EndOfElement(qsizetype start) const
{
    bool quoted = false;
    for (qsizetype at = start; at < m_page.size(); ++at) {
        if (m_page[at] == u'"')
            quoted = !quoted;
        else if (m_page[at] == u'>' && !quoted)
            return at;
    }
    return m_page.size();
}

TagReader::Value TagReader::Attribute(const QString &name) const
{
    const QStringView element = QStringView(m_page).first(m_end);
    for (qsizetype at = SkipWhite(element, m_attributes); at < m_end;) {
        const qsizetype nameStart = at;
        while (at < m_end && element[at] != u'=' && !IsWhite(element[at]))
            ++at;
        const QStringView attribute = element.sliced(nameStart, at - nameStart);
        at = SkipWhite(element, at);
        if (at == m_end || element[at] != u'=')
            break;

        at = SkipWhite(element, at + 1);
        qsizetype end = FindWhite(element, at);
        if (at < m_end && (element[at] == u'"' || element[at] == u'\'')) {
            const qsizetype quote = element.indexOf(element[at], at + 1);
            end = quote < 0 ? m_end : quote + 1;
        }
        const auto isEdge = [&](qsizetype place) {
            return IsWhite(element[place]) || element[place] == u'"' || element[place] == u'\'';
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
