#pragma once

#include <QString>

#include <optional>

/// A file that the user wrote with an editor, which saves UTF-8 today and saved ANSI before.
/// Nothing when it cannot be opened.
std::optional<QString> ReadEditedText(const QString &path);
