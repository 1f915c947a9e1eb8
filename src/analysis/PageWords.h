#pragma once

#include <QString>

/// What a word is, in a page's texts as in the phrase. Chinese, Japanese, Thai and their like put no
/// blanks between words: there each character counts as one.
namespace PageWords {
bool WritesNoBlanks(QChar character);
bool StartsAt(QStringView text, qsizetype at);
bool EndsAt(QStringView text, qsizetype end);
int Count(QStringView text);
/// Whether most of these words are such characters.
bool CountsCharacters(QStringView text);

/// Copies the text as it is compared with the phrase: it does not count which of several signs stands for a
/// letter, a digit, an apostrophe or a hyphen. Nor do accents, but "té" in the phrase means no "te".
void Unify(QStringView text, QStringView phrase, QString &unified);
QString Unified(QStringView text, QStringView phrase);

/// The room that a text takes. A Chinese, Japanese or Korean character is as wide as two others.
struct Length {
    int Characters = 0;
    int Width = 0;
};
Length LengthOf(QStringView text);
} // namespace PageWords
