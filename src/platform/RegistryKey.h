#pragma once

#include <QString>
#include <QStringList>

/// Per-user settings outside the program folder.
namespace RegistryKey {
QString GetValue(const QString &root, const QString &key, const QString &name,
                 const QString &defaultText = {});
bool SetValue(const QString &root, const QString &key, const QString &name, const QString &text);
bool DeleteValue(const QString &root, const QString &key, const QString &name);
/// With all below it. The file goes with the last key.
bool DeleteKeyTree(const QString &root, const QString &key);
QStringList GetSubKeys(const QString &root, const QString &key);
} // namespace RegistryKey
