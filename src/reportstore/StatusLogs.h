#pragma once

#include <QString>

/// The library's own settings and logs. They lie in the program folder, not in a store.
namespace StatusLogs {
/// A key of the section "debug" of lldbManager.ini.
QString Setting(const QString &key);
bool IsOn(const QString &key);
/// A log that cannot be written fails no call. The header begins a new file.
void Append(const QString &logName, const QString &line, const QString &header = {});
} // namespace StatusLogs
