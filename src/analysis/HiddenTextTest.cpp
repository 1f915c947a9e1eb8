#include "analysis/HiddenTextTest.h"

#include <algorithm>

namespace {
/// What follows the marker at `at`, up to a blank or, where quotes count, the closing quote.
QStringView ValueBehind(QStringView tag, qsizetype at, QStringView marker, bool quotesCount)
{
    if (at < 0)
        return {};
    QStringView value = tag.sliced(at + marker.size());
    const bool quoted = value.startsWith(u'"');
    if (quoted)
        value = value.sliced(1);
    const auto end = std::ranges::find_if(
        value, [&](QChar c) { return c == u'>' || (quoted && quotesCount ? c == u'"' : c.isSpace()); });
    value = QStringView(value.begin(), end);
    return (value.endsWith(u'"') ? value.chopped(1) : value).trimmed();
}

QStringView BackgroundColour(QStringView tag)
{
    constexpr QStringView attribute = u"BGCOLOR=";
    constexpr QStringView style = u"BACKGROUND-COLOR:";
    if (!tag.contains(u"COLOR"))
        return {};
    const qsizetype attributeAt = tag.indexOf(attribute);
    const QStringView later = ValueBehind(tag, tag.indexOf(style, attributeAt + 1), style, false);
    return later.isEmpty() ? ValueBehind(tag, attributeAt, attribute, false) : later;
}

QStringView TextColour(QStringView tag)
{
    constexpr QStringView text = u"TEXT=";
    constexpr QStringView colour = u"COLOR=";
    if (const qsizetype at = tag.indexOf(text); at >= 0)
        return ValueBehind(tag, at, text, true);
    qsizetype at = tag.indexOf(colour, 1);
    while (at >= 0 && !tag[at - 1].isSpace())
        at = tag.indexOf(colour, at + 1);
    return ValueBehind(tag, at, colour, true);
}
} // namespace

bool HiddenTextTest::checkforbgcolor(QStringView name, QStringView tag)
{
    if (name.startsWith(u'/')) {
        if (!m_backgrounds.empty() && m_backgrounds.back().Tag == name.sliced(1))
            m_backgrounds.pop_back();
        return false;
    }
    if (const QStringView colour = BackgroundColour(tag); !colour.isEmpty())
        m_backgrounds.push_back({name, colour});
    return !m_backgrounds.empty() && TextColour(tag) == m_backgrounds.back().Colour;
}
