#include "platform/CommonProcs.h"

#include "platform/CommonModule.h"
#include "platform/TextFunctions.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

/// Where the field that starts there ends: at the next delimiter outside quotes.
qsizetype FieldEnd(const QString &text, qsizetype start, const QString &delimiter, const QString &quotes)
{
    if (delimiter.isEmpty())
        return text.size();
    const bool quoted =
        !quotes.isEmpty() && !delimiter.contains(quotes.front()) && !delimiter.contains(quotes.back());
    qsizetype end = text.indexOf(delimiter, start);
    for (qsizetype from = start; quoted && end >= 0;) {
        const qsizetype opening = text.indexOf(quotes.front(), from);
        const qsizetype closing =
            opening < 0 || opening > end ? -1 : text.indexOf(quotes.back(), opening + 1);
        if (closing < 0)
            break; // no quotes before the delimiter, or one that nothing closes
        from = closing + 1;
        if (end < from)
            end = text.indexOf(delimiter, from);
    }
    return end < 0 ? text.size() : end;
}

/// Calls with the place of every occurrence that does not overlap the one before.
template <class Each>
void ForEachHit(const QString &text, const QString &find, Qt::CaseSensitivity cs, Each each)
{
    if (find.isEmpty())
        return;
    const bool exact = cs == Qt::CaseSensitive;
    const QString searched = exact ? text : CommonModule::UpperCaseText(text);
    const QString wanted = exact ? find : CommonModule::UpperCaseText(find);
    for (qsizetype hit = searched.indexOf(wanted); hit >= 0;
         hit = searched.indexOf(wanted, hit + wanted.size()))
        each(hit);
}

int FindCharacter(const QString &text, const QString &characters, int start, bool among)
{
    for (qsizetype i = std::max(1, start) - 1; i < text.size(); ++i) {
        if (characters.contains(text[i]) == among)
            return int(i) + 1;
    }
    return 0;
}

template <class Dropped> QString TrimWhere(const QString &text, Dropped dropped)
{
    const auto begin = std::find_if_not(text.begin(), text.end(), dropped);
    const auto end = std::find_if_not(text.rbegin(), std::make_reverse_iterator(begin), dropped).base();
    return QString(begin, end - begin);
}

} // namespace

namespace CommonProcs {

QString NextToken(const QString &text, int &state, const QString &delimiter, const QString &quotes,
                  QString *rest)
{
    const qsizetype start = std::max(1, state) - 1;
    if (start >= text.size()) {
        state = int(text.size()) + 1;
        if (rest)
            rest->clear();
        return delimiter;
    }
    const qsizetype end = FieldEnd(text, start, delimiter, quotes);
    const qsizetype next = std::min(text.size(), end + delimiter.size());
    state = int(next) + 1;
    if (rest)
        *rest = text.mid(next);
    const QString field = text.mid(start, end - start);
    return delimiter == u","_s ? TextFunctions::Trim(field) : field;
}

QStringList Tokens(const QString &text, const QString &delimiter, const QString &quotes)
{
    QStringList fields;
    for (int state = FirstToken; std::max(1, state) <= text.size();)
        fields.append(NextToken(text, state, delimiter, quotes));
    return fields;
}

QString FirstItem(const QString &text, const QString &delimiter, ItemState &state)
{
    state = {text, delimiter, 1};
    return NextItem(state);
}

QString NextItem(ItemState &state)
{
    if (state.Position > state.Text.size())
        return {};
    return TextFunctions::Trim(NextToken(state.Text, state.Position, state.Delimiter));
}

QString FormatMessage(const QString &text, std::initializer_list<Replacement> values)
{
    // "%10" is no "%1" with a "0" behind it.
    QList<Replacement> longestFirst(values);
    std::stable_sort(
        longestFirst.begin(), longestFirst.end(),
        [](const Replacement &a, const Replacement &b) { return a.first.size() > b.first.size(); });
    QString message;
    for (qsizetype i = 0; i < text.size();) {
        const QStringView left = QStringView(text).mid(i);
        const auto value =
            std::find_if(longestFirst.cbegin(), longestFirst.cend(), [left](const Replacement &entry) {
                return !entry.first.isEmpty() && left.startsWith(entry.first);
            });
        if (value == longestFirst.cend()) {
            message += text[i++];
        } else {
            message += value->second;
            i += value->first.size();
        }
    }
    return message;
}

QString Replace(const QString &text, const QString &find, const QString &replacement, Qt::CaseSensitivity cs)
{
    QString result;
    qsizetype done = 0;
    ForEachHit(text, find, cs, [&](qsizetype hit) {
        result += QStringView(text).mid(done, hit - done);
        result += replacement;
        done = hit + find.size();
    });
    return done == 0 ? text : result.append(QStringView(text).mid(done));
}

int CountOf2(const QString &text, const QString &find, Qt::CaseSensitivity cs)
{
    int count = 0;
    ForEachHit(text, find, cs, [&count](qsizetype) { ++count; });
    return count;
}

int FindFirstOf(const QString &text, const QString &characters, int start)
{
    return FindCharacter(text, characters, start, true);
}

int FindFirstNotOf(const QString &text, const QString &characters, int start)
{
    return FindCharacter(text, characters, start, false);
}

QString TrimChars(const QString &text, const QString &characters)
{
    return TrimWhere(text, [&characters](QChar character) { return characters.contains(character); });
}

QString CleanText(const QString &text)
{
    return TrimWhere(text, [](QChar character) {
        return character.isSpace() || character.category() == QChar::Other_Control;
    });
}

QString MakeSafeName(const QString &text, SafeName kind, int maximumLength)
{
    QString name;
    for (const QChar character : kind == SafeName::Engine ? text : text.trimmed()) {
        if (character.isLetter() || character.isDigit())
            name += character;
        else if (kind != SafeName::Engine)
            name += u'_' + ToHexPadded(character.unicode(), 2);
    }
    return maximumLength > 0 ? name.left(maximumLength) : name;
}

QString ToHexPadded(quint32 value, int digits)
{
    return QString::number(value, 16).toUpper().rightJustified(digits, u'0');
}

qint16 HiWord(qint32 value)
{
    return qint16(quint32(value) >> 16);
}

qint32 ShiftLeft(qint32 value, int bits)
{
    return bits >= 32 ? 0 : qint32(quint32(value) << bits);
}

qint32 ShiftRight(qint32 value, int bits)
{
    return bits >= 32 ? 0 : qint32(quint32(value) >> bits);
}

} // namespace CommonProcs
