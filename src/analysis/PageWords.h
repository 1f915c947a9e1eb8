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

/// Copies the text, with the plain apostrophe and hyphen for the typographic ones and without soft
/// hyphens, which show only at a line's end.
void Unify(QStringView text, QString &unified);
QString Unified(QStringView text);

/// The room that a text takes. A Chinese, Japanese or Korean character is as wide as two others.
struct Length {
    int Characters = 0;
    int Width = 0;
};
Length LengthOf(QStringView text);
} // namespace PageWords
