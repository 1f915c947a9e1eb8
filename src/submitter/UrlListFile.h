#pragma once

#include <QStringList>

#include <functional>
#include <optional>

/// Text files of addresses, one a line or parted by commas.
namespace UrlListFile {
/// Nothing, and the user is told, when the file cannot be opened.
std::optional<QString> Read(const QString &path);
/// The user is told of a failure, and may try again.
void Write(const QString &path, const QString &text);

/// The addresses of a file's text; nothing when it is no such list. `commasSeparate` is asked
/// at the first comma, and only then.
std::optional<QStringList> Addresses(const QString &text, const std::function<bool()> &commasSeparate);
} // namespace UrlListFile
