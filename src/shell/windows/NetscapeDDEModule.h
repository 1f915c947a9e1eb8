#pragma once

#include <QString>

/// Web pages and reports are shown by the user's browser: that of the settings, else the system's.
namespace NetscapeDDEModule {
/// An address, or the path of a file. False, after telling the user, when no browser starts.
bool OpenURL(const QString &address);
/// The same for what a mission calls its results. Only web pages are opened.
bool OpenReport(const QString &path);
} // namespace NetscapeDDEModule
