#pragma once

#include <QString>

/// Where updates come from, and when they are looked for.
namespace UpdateSite {
/// The build names a web site, or the user a version file. Else nothing is ever asked.
bool IsSet();
QString VersionFileAddress(const QString &name);
/// Where a file lies whose entry names no address: on the web site, else beside the version file.
QString FileAddress(const QString &name);

/// There is a site, and the user wants checks.
bool ChecksAreOn();
/// The last check before a mission is long enough ago.
bool HasIntervalPassed();
} // namespace UpdateSite
