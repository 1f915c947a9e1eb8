#pragma once

#include <QString>
#include <QStringList>

namespace Reports1 {
/// Without its HTML tags, except those named (in capitals).
QString StripHtmlTagsExcept(const QString &text, const QStringList &keptTags);
} // namespace Reports1
