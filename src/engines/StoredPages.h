#pragma once

#include <QByteArray>
#include <QString>

/// Pages as the download engine stored them.
namespace StoredPages {
/// Stands before each page. Reports link to the pages, on the user's disk and on their web site,
/// where a foreign script must not run; the rules that cut a page may need its text as it came.
inline constexpr QLatin1StringView
    NoScripts("<!DOCTYPE html><meta http-equiv=\"Content-Security-Policy\" "
              "content=\"script-src 'none'; object-src 'none'; frame-src 'none'\">");

/// Null when the file cannot be read. With `askUser` the user may have it tried again.
QByteArray ReadBytes(const QString &fileName, bool askUser = true);
/// In the charset that the page declares, if any, which becomes the code page.
QString Decode(const QByteArray &bytes, int &codePage);
} // namespace StoredPages

namespace MissionModule {
/// A whole file in the charset that it declares; the code page used comes back.
QString ReadWholeFile(const QString &fileName, int &codePage);
} // namespace MissionModule
