#pragma once

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

/// The program's settings file.
namespace SettingsFile {
inline QString Read(QStringView section, QStringView key, const QString &defaultText = {})
{
    return CommonProcs::GetProfileString(AppInfo::SettingsFile(), section.toString(), key.toString(),
                                         defaultText);
}

/// The whole number with which the setting begins.
inline int ReadInt(QStringView section, QStringView key, int defaultValue = 0)
{
    return TextFunctions::LeadingInt(Read(section, key, QString::number(defaultValue)));
}

inline void Write(QStringView section, QStringView key, const QString &value)
{
    CommonProcs::WriteProfileString(AppInfo::SettingsFile(), section.toString(), key.toString(), value);
}
} // namespace SettingsFile
