#pragma once

#include <QString>

/// A keyword in double quotes is searched and analysed as one phrase.
namespace ModAnalyzer {
/// Whether it begins or ends with a double quote.
bool IsQuotedPhrase(const QString &text);
bool IsMultiWordPhrase(const QString &text);
QString StripQuotes(const QString &text);
} // namespace ModAnalyzer
