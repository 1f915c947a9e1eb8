#include "platform/TextFunctions.h"

#include "platform/CommonModule.h"
#include "platform/RunTimeError.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Qt::StringLiterals;

namespace {

template <class Number> Number Rounded(double value)
{
    const double whole = std::nearbyint(value);
    if (!(whole >= std::numeric_limits<Number>::min() && whole <= std::numeric_limits<Number>::max()))
        throw RunTimeError(ErrorNumber::Overflow, u"TextFunctions"_s,
                           u"The number is too large or too small."_s);
    return Number(whole);
}

bool IsBlank(QChar character)
{
    return character == u' ' || character == u'\t';
}

bool IsDigit(QChar character)
{
    return character >= u'0' && character <= u'9';
}

/// Takes the number at the beginning; `taken` tells how many characters belong to it.
double LeadingNumber(QStringView text, qsizetype &taken)
{
    QByteArray number;
    qsizetype position = 0;
    const auto skipBlanks = [&] {
        while (position < text.size() && IsBlank(text[position]))
            ++position;
    };
    const auto takeSign = [&] {
        if (position < text.size() && (text[position] == u'-' || text[position] == u'+'))
            number += text[position++].toLatin1();
        skipBlanks();
    };
    const auto takeDigits = [&] {
        int count = 0;
        for (; position < text.size() && IsDigit(text[position]); ++count) {
            number += text[position++].toLatin1();
            skipBlanks();
        }
        return count;
    };

    taken = 0;
    skipBlanks();
    takeSign();
    int digits = takeDigits();
    if (position < text.size() && text[position] == u'.') {
        number += '.';
        ++position;
        skipBlanks();
        digits += takeDigits();
    }
    if (digits == 0)
        return 0;
    taken = position;
    if (position < text.size() && (text[position] == u'e' || text[position] == u'E')) {
        const qsizetype mantissa = number.size();
        number += 'e';
        ++position;
        takeSign();
        if (takeDigits() > 0)
            taken = position;
        else
            number.truncate(mantissa);
    }
    return number.toDouble();
}

double LeadingDigits(QStringView text, int base)
{
    double value = 0;
    for (qsizetype i = 0; i < text.size(); ++i) {
        bool isDigit = false;
        const int digit = text.sliced(i, 1).toInt(&isDigit, base);
        if (!isDigit)
            break;
        value = value * base + digit;
    }
    return value;
}

} // namespace

namespace TextFunctions {

int InStr(int start, QStringView text, QStringView find, Qt::CaseSensitivity cs)
{
    const qsizetype from = std::max(1, start) - 1;
    if (from >= text.size())
        return from == 0 && find.isEmpty() && !text.isEmpty() ? 1 : 0;
    if (find.isEmpty())
        return int(from) + 1;
    if (cs == Qt::CaseSensitive)
        return int(text.indexOf(find, from)) + 1;

    // Most of what pages are searched for is a tag.
    if (find.front() == u'<') {
        qsizetype tag = text.indexOf(u'<', from);
        while (tag >= 0 && !SameText(text.mid(tag, find.size()), find))
            tag = text.indexOf(u'<', tag + 1);
        return int(tag) + 1;
    }

    // Pages are searched from hit to hit: upper-case no more than the way to the next one.
    const QString wanted = CommonModule::UpperCaseText(find.toString());
    qsizetype length = std::max<qsizetype>(256, 4 * find.size());
    for (qsizetype window = from; window + find.size() <= text.size();) {
        const qsizetype size = std::min(length, text.size() - window);
        const QString part = CommonModule::UpperCaseText(text.mid(window, size).toString());
        const qsizetype place = part.indexOf(wanted);
        if (place >= 0)
            return int(window + place) + 1;
        window += size - find.size() + 1;
        length = std::min<qsizetype>(2 * length, 65536 + 4 * find.size());
    }
    return 0;
}

int InStrRev(QStringView text, QStringView find, int start, Qt::CaseSensitivity cs)
{
    if (text.isEmpty() || start > text.size())
        return 0;
    const qsizetype end = start > 0 ? start : text.size(); // the match lies before it
    if (find.isEmpty())
        return int(end);
    for (qsizetype place = end - find.size(); place >= 0; --place) {
        const QStringView part = text.mid(place, find.size());
        if (cs == Qt::CaseSensitive ? part == find : SameText(part, find))
            return int(place) + 1;
    }
    return 0;
}

QString Mid(const QString &text, int start)
{
    return start <= 1 ? text : text.mid(start - 1);
}

QString Mid(const QString &text, int start, int length)
{
    return length <= 0 ? QString() : text.mid(qsizetype(start) - 1, length);
}

QString Left(const QString &text, int length)
{
    return text.left(std::max(0, length));
}

QString Right(const QString &text, int length)
{
    return text.right(std::max(0, length));
}

QString Trim(const QString &text)
{
    qsizetype begin = 0;
    qsizetype end = text.size();
    while (begin < end && text[begin] == u' ')
        ++begin;
    while (end > begin && text[end - 1] == u' ')
        --end;
    return text.mid(begin, end - begin);
}

bool SameText(QStringView a, QStringView b)
{
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](QChar one, QChar other) {
        return one == other
            || CommonModule::UpperCaseCharacter(one) == CommonModule::UpperCaseCharacter(other);
    });
}

double Val(QStringView text)
{
    // "&H" and "&O" begin hexadecimal and octal numbers.
    const QStringView number = text.trimmed();
    const bool hexadecimal = number.startsWith(u"&H", Qt::CaseInsensitive);
    if (hexadecimal || number.startsWith(u"&O", Qt::CaseInsensitive))
        return LeadingDigits(number.sliced(2), hexadecimal ? 16 : 8);
    qsizetype taken = 0;
    return LeadingNumber(text, taken);
}

bool IsNumeric(QStringView text)
{
    const QStringView number = text.trimmed();
    qsizetype taken = 0;
    LeadingNumber(number, taken);
    return taken > 0 && taken == number.size() && std::none_of(number.begin(), number.end(), IsBlank);
}

qint16 ToInt16(double value)
{
    return Rounded<qint16>(value);
}

qint32 ToInt32(double value)
{
    return Rounded<qint32>(value);
}

int LeadingInt(QStringView text)
{
    const double value = std::nearbyint(Val(text));
    return std::abs(value) <= std::numeric_limits<int>::max() ? int(value) : 0;
}

QString BooleanText(bool value)
{
    return value ? u"True"_s : u"False"_s;
}

} // namespace TextFunctions
