#include "analysis/PageWords.h"

#include <algorithm>

namespace {
constexpr QChar FirstWithoutBlanks(0x0E00);
constexpr QChar SoftHyphen(QChar::SoftHyphen);
constexpr char32_t FirstWide = 0x2E80;

QChar Plain(QChar character)
{
    switch (character.unicode()) {
    case u'’':
        return u'\'';
    case u'\u2010':
    case u'\u2011': // non-breaking
        return u'-';
    default:
        return character;
    }
}
} // namespace

bool PageWords::WritesNoBlanks(QChar character)
{
    if (character < FirstWithoutBlanks)
        return false;
    switch (character.script()) {
    case QChar::Script_Han:
    case QChar::Script_Hiragana:
    case QChar::Script_Katakana:
    case QChar::Script_Thai:
    case QChar::Script_Lao:
    case QChar::Script_Khmer:
    case QChar::Script_Myanmar:
        return true;
    default:
        return character == u'ー'; // which Hiragana and Katakana share
    }
}

bool PageWords::StartsAt(QStringView text, qsizetype at)
{
    if (text[at] == u' ')
        return false;
    if (at == 0 || text[at - 1] == u' ')
        return true;
    return !text[at].isMark() && (WritesNoBlanks(text[at]) || WritesNoBlanks(text[at - 1]));
}

bool PageWords::EndsAt(QStringView text, qsizetype end)
{
    return end == text.size() || text[end] == u' ' || StartsAt(text, end);
}

int PageWords::Count(QStringView text)
{
    if (text.isEmpty())
        return 0;
    qsizetype blanks = 0;
    QChar last;
    for (const QChar character : text) {
        blanks += character == u' ';
        last = std::max(last, character);
    }
    if (last < FirstWithoutBlanks)
        return int(blanks) + 1;
    int words = 0;
    for (qsizetype i = 0; i < text.size(); ++i)
        words += StartsAt(text, i);
    return words;
}

bool PageWords::CountsCharacters(QStringView text)
{
    return Count(text) > 2 * (text.count(u' ') + 1);
}

void PageWords::Unify(QStringView text, QString &unified)
{
    unified.resize(text.size());
    QChar *end = unified.data();
    for (const QChar character : text) {
        if (character != SoftHyphen)
            *end++ = Plain(character);
    }
    unified.truncate(end - unified.constData());
}

QString PageWords::Unified(QStringView text)
{
    QString unified;
    Unify(text, unified);
    return unified;
}

PageWords::Length PageWords::LengthOf(QStringView text)
{
    Length length;
    for (const char32_t code : text.toUcs4()) {
        ++length.Characters;
        length.Width += code >= FirstWide ? 2 : 1;
    }
    return length;
}
