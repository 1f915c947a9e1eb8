#pragma once

#include <QStringList>

/// Where the anchors, frames and image maps of a page lead, in this order: whole addresses without
/// fragments. They are http ones, and on a page that came by https also those of https.
QStringList PageLinks(const QByteArray &page, const QString &pageUrl);
