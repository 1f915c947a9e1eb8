#pragma once

#include <QString>

/// Texts as the engine definitions and report templates count them: positions
/// start at 1, 0 means "not found".
namespace TextFunctions {

/// The position of `find` at or after `start`; an empty `find` is found at `start`.
int InStr(int start, QStringView text, QStringView find, Qt::CaseSensitivity cs = Qt::CaseSensitive);
inline int InStr(QStringView text, QStringView find, Qt::CaseSensitivity cs = Qt::CaseSensitive)
{
    return InStr(1, text, find, cs);
}
/// The last position; `start` 0 searches from the end.
int InStrRev(QStringView text, QStringView find, int start = 0, Qt::CaseSensitivity cs = Qt::CaseSensitive);

/// Parts by position; what lies outside the text is left out without an error.
QString Mid(const QString &text, int start);
QString Mid(const QString &text, int start, int length);
QString Left(const QString &text, int length);
QString Right(const QString &text, int length);

/// Without blanks (U+0020 only) at either end.
QString Trim(const QString &text);

/// Equal under CommonModule::UpperCaseText.
bool SameText(QStringView a, QStringView b);

/// The number at the text's beginning, "." as decimal point; 0 without one. Blanks are
/// skipped between its digits too; a line end ends it.
double Val(QStringView text);
/// Whether the whole text is a number.
bool IsNumeric(QStringView text);
/// Rounds halves to even. Throws RunTimeError (Overflow) outside the type's range.
qint16 ToInt16(double value);
qint32 ToInt32(double value);
/// The leading number as a whole number, as most settings are read; 0 outside the range.
int LeadingInt(QStringView text);

/// The word of a stored flag: "True" or "False".
QString BooleanText(bool value);
} // namespace TextFunctions
