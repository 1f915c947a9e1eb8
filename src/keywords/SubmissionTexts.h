#pragma once

#include <QString>

/// Figures and limits of the title and description that go to search engines.
namespace SubmissionTexts {

/// Words are parted by blanks and control characters only.
int CountWords(const QString &text);
/// How often the keywords (one a line) stand in the text as whole words, in any letter case.
int CountKeywordOccurrences(const QString &text, const QString &keywords);
QString RemoveLastWord(const QString &text);

/// 0 is no limit. With a limit of characters that of words does not count.
struct Limit {
    enum Type { Characters = 0, Words = 1 };

    int MaxChars = 0;
    int MaxWords = 0;

    Type Kind() const { return MaxChars != 0 ? Characters : Words; }
    int Maximum() const { return MaxChars != 0 ? MaxChars : MaxWords; }
    bool IsExceeded(const QString &text) const;
    /// Without the last words that are too many.
    QString Cut(QString text) const;
};
} // namespace SubmissionTexts
