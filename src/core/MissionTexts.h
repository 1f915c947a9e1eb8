#pragma once

#include <QString>

namespace MissionModule {
/// "{A:44}" becomes the character with that code.
QString ExpandCharCodes(const QString &text);
/// A site's address without scheme, "www." and page, in the form in which domains are compared.
QString NormalizeDomain(const QString &address);
} // namespace MissionModule
