#pragma once

#include <QString>

namespace MissionModule {
/// "{A:44}" becomes the character with that code.
QString ExpandCharCodes(const QString &text);
/// An address without "http://", quotes and its last "/", as domains are compared.
QString NormalizeDomain(const QString &address);
} // namespace MissionModule
