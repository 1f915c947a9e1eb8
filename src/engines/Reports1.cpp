#include "engines/Reports1.h"

#include "platform/CommonModule.h"

using namespace Qt::StringLiterals;

namespace {

bool IsBlank(QChar character)
{
    return character == u' ' || character == u'\r' || character == u'\n' || character == u'\t';
}

/// The ">" that ends the tag; one between quotes does not. -1 without an end.
qsizetype FindTagEnd(const QString &text, qsizetype position)
{
    for (++position; position < text.size(); ++position) {
        const QChar character = text[position];
        if (character == u'>')
            return position;
        if (character == u'"' || character == u'\'') {
            position = text.indexOf(character, position + 1);
            if (position < 0)
                return -1;
        }
    }
    return -1;
}

/// Whether the tag that begins at the position has one of the names.
bool IsNamed(QStringView tag, const QStringList &names)
{
    tag = tag.mid(tag.startsWith(u"</") ? 2 : 1);
    for (const QString &name : names) {
        if (name.isEmpty() || tag.size() <= name.size())
            continue;
        const QChar next = tag[name.size()];
        if ((next == u'>' || IsBlank(next))
            && CommonModule::UpperCaseText(tag.left(name.size()).toString()) == name)
            return true;
    }
    return false;
}

} // namespace

namespace Reports1 {

QString StripHtmlTagsExcept(const QString &text, const QStringList &keptTags)
{
    QString result;
    qsizetype done = 0;
    for (qsizetype tag = text.indexOf(u'<'); tag >= 0 && tag + 1 < text.size();) {
        const qsizetype end = IsBlank(text[tag + 1]) ? -1 : FindTagEnd(text, tag);
        if (end < 0 || IsNamed(QStringView(text).mid(tag), keptTags)) {
            tag = text.indexOf(u'<', tag + 1);
            continue;
        }
        result += QStringView(text).mid(done, tag - done);
        done = end + 1;
        tag = text.indexOf(u'<', done);
    }
    return result += QStringView(text).mid(done);
}

} // namespace Reports1
