#pragma once

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"

/// The program's settings file.
namespace SettingsFile {
inline QString Read(QStringView section, QStringView key, const QString &defaultText = {})
{
    return CommonProcs::GetProfileString(AppInfo::SettingsFile(), section.toString(), key.toString(),
                                         defaultText);
}

inline void Write(QStringView section, QStringView key, const QString &value)
{
    CommonProcs::WriteProfileString(AppInfo::SettingsFile(), section.toString(), key.toString(), value);
}
} // namespace SettingsFile
