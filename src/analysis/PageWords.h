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

/// Copies the text with one of the several signs that stand for a letter, a digit, an apostrophe or a hyphen.
void Unify(QStringView text, QString &unified);
QString Unified(QStringView text);

/// Without the accent of a Latin letter; "2" for the last of "m²".
QChar Plain(QChar character);
/// "e" in the phrase also means "é", but "é" no "e".
bool Matches(QChar character, QChar typed);
/// As QStringView::indexOf.
qsizetype Find(QStringView text, QStringView typed, qsizetype from = 0);

/// The room that a text takes. A Chinese, Japanese or Korean character is as wide as two others.
struct Length {
    int Characters = 0;
    int Width = 0;
};
Length LengthOf(QStringView text);
} // namespace PageWords
