#include "core/KeywordPhrases.h"

#include "platform/TextFunctions.h"

bool ModAnalyzer::IsQuotedPhrase(const QString &text)
{
    const QString trimmed = TextFunctions::Trim(text);
    return trimmed.startsWith(u'"') || trimmed.endsWith(u'"');
}

bool ModAnalyzer::IsMultiWordPhrase(const QString &text)
{
    return TextFunctions::Trim(text).contains(u' ');
}

QString ModAnalyzer::StripQuotes(const QString &text)
{
    return TextFunctions::Trim(text).remove(u'"');
}
