#pragma once

#include <QString>

namespace MissionModule {
/// Without everything up to its "www.".
QString GETROOTDOMAIN(const QString &address);
/// The host without its first label, as long as two are left.
QString GETDOMAINROOTONLY(const QString &address);
} // namespace MissionModule
