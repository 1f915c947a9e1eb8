#pragma once

#include <QByteArray>
#include <QString>

/// Pages as the download engine stored them.
namespace StoredPages {
/// Null when the file cannot be read. With `askUser` the user may have it tried again.
QByteArray ReadBytes(const QString &fileName, bool askUser = true);
/// In the charset that the page declares, if any, which becomes the code page.
QString Decode(const QByteArray &bytes, int &codePage);
} // namespace StoredPages

namespace MissionModule {
/// A whole file in the charset that it declares; the code page used comes back.
QString ReadWholeFile(const QString &fileName, int &codePage);
} // namespace MissionModule
