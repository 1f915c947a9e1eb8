#pragma once

#include <QString>

/// Web pages and reports are shown by the user's browser: that of the settings, else the system's.
namespace NetscapeDDEModule {
/// An address, or the path of a file. False, after telling the user, when no browser starts.
bool OpenURL(const QString &address);
} // namespace NetscapeDDEModule
