/*
 * Converts texts to numbers, truth values and dates, and dates to the form in which they are
 * stored. Number tries the plain form before it strips currency signs and group separators, and
 * Moment tries figures before the user's own date form. Both give an empty optional for a text
 * they cannot read, while ToInteger, ToTruth and ToDate build on them and raise a type mismatch
 * instead.
 */
#include "reportstore/FieldValues.h"

#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "reportstore/Failures.h"

#include <QRegularExpression>

#include <charconv>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {
std::optional<double> PlainNumber(std::string_view text)
{
    double value = 0;
    const char *end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    // The whole text must be used up, so "12abc" is no number. from_chars also accepts "inf" and
    // "nan", which the last test drops.
    return error == std::errc() && stop == end && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

std::optional<double> WrittenNumber(QString text, const QString &decimalSymbol)
{
    static const QRegularExpression ornaments(uR"(^\s*\+|\s*\p{Sc}\s*)"_s);
    // The back reference demands the same separator throughout: "1,234,567" passes, but
    // "1,234'567" and "1,23" keep their separators and then fail in PlainNumber.
    static const QRegularExpression groups(uR"(^-?[1-9]\d{0,2}([,.' \x{A0}])\d{3}(\1\d{3})*$)"_s);
    // With a point as decimal symbol, "$1,234.50" loses its sign, splits into "1,234" and "50",
    // and is joined again as "1234.50".
    QStringList parts = text.remove(ornaments).trimmed().split(decimalSymbol);
    if (const auto grouped = groups.match(parts.first()); grouped.hasMatch())
        parts.first().remove(grouped.captured(1));
    // Where the comma is the decimal symbol, "1.5" is no number.
    return parts.first().contains(u'.') ? std::nullopt : PlainNumber(parts.join(u'.').toStdString());
}

QDate DateOf(QString text, const QString &layout)
{
    static const QRegularExpression separator(u"[-/.]"_s);
    const bool dayFirst = layout == "ddmmyyyy"_L1;
    const bool yearLast = dayFirst || layout == "mmddyyyy"_L1;
    // The later position is filled first, so that it does not shift the earlier one: "31122024"
    // becomes "3112-2024" and then "31-12-2024".
    if (text.size() == 8 && !text.contains(separator))
        text.insert(yearLast ? 4 : 6, u'-').insert(yearLast ? 2 : 4, u'-');
    const QStringList parts = text.split(separator);
    if (parts.size() != 3)
        return {};
    // A first part of four digits is read as the year under any layout. With "yyyymmdd" nothing
    // else is accepted.
    if (parts[0].size() == 4 || layout == "yyyymmdd"_L1)
        return parts[0].size() == 4 ? QDate(parts[0].toInt(), parts[1].toInt(), parts[2].toInt()) : QDate();
    if (!yearLast || parts[2].isEmpty())
        return {};
    const int year = parts[2].toInt();
    // Years of one or two digits fall between 1950 and 2049: "49" gives 2049 and "50" gives 1950.
    // Longer ones are taken as written.
    const int century = parts[2].size() > 2 ? 0 : year < 50 ? 2000 : 1900;
    return QDate(century + year, parts[dayFirst ? 1 : 0].toInt(), parts[dayFirst ? 0 : 1].toInt());
}

QTime TimeOf(const QRegularExpressionMatch &match)
{
    int hour = match.captured(u"hour").toInt();
    // 12 AM becomes 0, 12 PM stays 12 and 3 PM becomes 15. An hour above 12 is kept, whatever the
    // suffix.
    if (const QString half = match.captured(u"half").toUpper(); !half.isEmpty() && hour <= 12)
        hour = hour % 12 + (half == "PM"_L1 ? 12 : 0);
    return QTime(hour, match.captured(u"minute").toInt(), match.captured(u"second").toInt());
}

std::optional<QString> InFigures(const QString &text, const QString &layout)
{
    static const QRegularExpression form(
        uR"(^(?:(?<date>[-/.\d]+)(?:[ T]+|$))?(?:(?<hour>\d\d?):(?<minute>\d\d?)(?::(?<second>\d\d?))? *(?<half>[AP]M)?)?$)"_s,
        QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = form.match(text);
    QStringList parts;
    if (match.hasCaptured(u"date"))
        parts << DateOf(match.captured(u"date"), layout).toString(Qt::ISODate);
    if (match.hasCaptured(u"hour"))
        parts << TimeOf(match).toString();
    // An impossible date or time turns into an empty string, so one bad half refuses the whole:
    // "31.02.2024 10:00" gives nothing.
    return parts.isEmpty() || parts.contains(QString()) ? std::nullopt : std::optional(parts.join(u' '));
}

template <class T> T Converted(const std::optional<T> &value, const QString &text)
{
    if (!value)
        Failures::Raise(ErrorNumber::TypeMismatch, u"Type mismatch: \"%1\""_s.arg(text));
    return *value;
}
} // namespace

namespace FieldValues {

std::optional<double> Number(std::string_view text, std::string_view decimalSymbol)
{
    if (text.empty())
        return std::nullopt;
    // Open only to the decimal point: where the comma is the decimal symbol, "1.234" means 1234.
    if (const auto plain = decimalSymbol == "." ? PlainNumber(text) : std::nullopt)
        return plain;
    return WrittenNumber(QString::fromUtf8(text), QString::fromUtf8(decimalSymbol));
}

std::optional<bool> Truth(const QString &text)
{
    const QString word = text.trimmed().toLower();
    if (word == "true"_L1 || word == "false"_L1)
        return word == "true"_L1;
    const auto number = Number(word.toStdString());
    return number ? std::optional(*number != 0) : std::nullopt;
}

std::optional<QString> Moment(const QString &text, const QString &layout)
{
    if (const auto moment = InFigures(text.trimmed(), layout))
        return moment;
    // A date that does not fit the stated layout must not pass with day and month swapped.
    const double days = layout.contains("yyyy"_L1) ? 0 : CommonProcs::TextToDate(text);
    // Zero is taken as no date. A day number with a fraction carries a time of day, one without is
    // a date alone.
    return days == 0 ? std::nullopt : std::optional(CommonProcs::DateToText(days, days != std::floor(days)));
}

QString StoredDate(const QDateTime &moment)
{
    return moment.date().toString(Qt::ISODate);
}

QString StoredMoment(const QDateTime &moment)
{
    return StoredDate(moment) + u' ' + moment.time().toString();
}

int ToInteger(const QString &text)
{
    return TextFunctions::ToInt32(Converted(Number(text.toStdString()), text));
}

bool ToTruth(const QString &text)
{
    return Converted(Truth(text), text);
}

QDateTime ToDate(const QString &text)
{
    const QString moment = Moment(text).value_or(QString());
    // For "2024-12-31 18:30:00" the first ten characters are the day, and the time starts at index
    // 11. A time without a date has no valid day and raises.
    const QDate day = QDate::fromString(moment.left(10), Qt::ISODate);
    const QTime time = QTime::fromString(moment.mid(11));
    return Converted(day.isValid() ? std::optional(time.isValid() ? QDateTime(day, time) : day.startOfDay())
                                   : std::nullopt,
                     text);
}

} // namespace FieldValues
