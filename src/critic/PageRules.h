#pragma once

#include <QString>

/// What the user may type for a page, an address or a file, and how it is completed.
namespace PageRules {
bool IsAddress(const QString &page);
/// A path of this system or of another one; the file need not exist.
bool IsLocal(const QString &page);

/// The address of a folder ends in "/".
QString CheckforSubPage(const QString &page);
/// The same, after a bare name has become an address on the site, which is "scheme://domain".
QString FormatPagename(const QString &page, const QString &site);
/// A whole address or an existing file; empty when the text makes neither.
QString ValidatePage(const QString &typed);
} // namespace PageRules
