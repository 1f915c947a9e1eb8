#pragma once

#include <QString>

#include <initializer_list>
#include <utility>

/// Small services that both programs of the suite share.
namespace CommonModule {
/// The current language's text, else the default, with its line breaks and tabs in
/// place. Its placeholders stay, or get values as CommonProcs::FormatMessage fills them in.
QString GetLocalizedText(int number, const QString &defaultText);
QString GetLocalizedText(int number, const QString &defaultText,
                         std::initializer_list<std::pair<QString, QString>> values);

/// Upper case character by character, so that positions in the answer are positions
/// in the text. Every comparison without regard to case goes through it.
QString UpperCaseText(const QString &text);
QChar UpperCaseCharacter(QChar character);

/// A missing file is no error. "*" and "?" stand for themselves: real names can hold them.
void RemoveFile(const QString &path, bool ignoreErrors = false);
/// Deletes every file of the folder that matches the pattern.
void RemoveFiles(const QString &folder, const QString &pattern, bool ignoreErrors = false);
} // namespace CommonModule
