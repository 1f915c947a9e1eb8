#pragma once

#include <QDateTime>
#include <QString>

#include <optional>
#include <string_view>

/// Values from their texts. SQLite would keep any text in any column, so they are converted here.
namespace FieldValues {
/// Also with a currency sign, and with separators between whole groups of three digits.
std::optional<double> Number(std::string_view text, std::string_view decimalSymbol = ".");
/// "True", "False" or a number.
std::optional<bool> Truth(const QString &text);
/// A date, a time of day or both, as the databases keep them. `layout` is "ddmmyyyy" or "mmddyyyy";
/// with any other, a date that does not begin with its year is read in the user's form.
std::optional<QString> Moment(const QString &text, const QString &layout = {});

QString StoredDate(const QDateTime &moment);
QString StoredMoment(const QDateTime &moment);

/// These raise a type mismatch.
int ToInteger(const QString &text);
bool ToTruth(const QString &text);
QDateTime ToDate(const QString &text);
} // namespace FieldValues
