#pragma once

#include <QString>

#include <optional>

/// A file that the user wrote with an editor, which saves UTF-8 today and saved ANSI or UTF-16 before.
/// Nothing when it cannot be opened.
std::optional<QString> ReadEditedText(const QString &path);
/// Whether a text is a page or a piece of one: then it begins with a tag. A letter that only
/// mentions tags, or begins with an address in angle brackets, is plain text.
bool IsHtml(const QString &text);
