#include "platform/CommonProcs.h"

#include "platform/AppInfo.h"
#include "platform/Profile.h"

using namespace Qt::StringLiterals;

namespace {
const auto ConnectionSection = u"ConnectionSettings"_s;
} // namespace

namespace CommonProcs {

QString GetProfileString(const QString &file, const QString &section, const QString &key,
                         const QString &defaultText)
{
    return Profile(file).Get(section, key, defaultText);
}

void WriteProfileString(const QString &file, const QString &section, const std::optional<QString> &key,
                        const std::optional<QString> &value)
{
    Profile::Change(file, [&](Profile &profile) {
        if (!key)
            profile.RemoveSection(section);
        else if (!value)
            profile.RemoveKey(section, *key);
        else
            profile.Set(section, *key, *value);
    });
}

QStringList ProfileSections(const QString &file)
{
    return Profile(file).Sections();
}

QStringList ProfileKeys(const QString &file, const QString &section)
{
    return Profile(file).Keys(section);
}

QString GetConnectionSetting(const QString &key, const QString &defaultText)
{
    return GetProfileString(AppInfo::SettingsFile(), ConnectionSection, key, defaultText);
}

void SetConnectionSetting(const QString &key, const QString &value)
{
    WriteProfileString(AppInfo::SettingsFile(), ConnectionSection, key, value);
}

QString GetDefaultSmtpServer()
{
    return {};
}

} // namespace CommonProcs
