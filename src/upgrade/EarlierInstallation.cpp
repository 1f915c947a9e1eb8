#include "upgrade/EarlierInstallation.h"

#include "platform/CommonProcs.h"
#include "platform/RegistryKey.h"

#include <QStandardPaths>

using namespace Qt::StringLiterals;

EarlierInstallation EarlierInstallation::Find()
{
    QString folder = RegistryKey::GetValue(u"HKEY_CURRENT_USER"_s,
                                           uR"(Software\Brightfold\Rankora\Opal 2.0)"_s, u"Path"_s);
    for (const QString &settings : {u"/rankor2.ini"_s, u"/rankor.ini"_s}) {
        if (folder.isEmpty())
            folder =
                CommonProcs::GetProfileString(WindowsDirectory() + settings, u"Application"_s, u"Path"_s);
    }
    EarlierInstallation earlier{CommonProcs::StripTrailingBackslash(folder), {}};
    earlier.PreviousExePath = FirstExisting(
        {earlier.File(u"RKOpal20.exe"_s), earlier.File(u"RKOpal.exe"_s), earlier.File(u"RK.exe"_s)});
    return earlier;
}

QString EarlierInstallation::WindowsDirectory()
{
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) + u"/Rankora"_s;
}

QString EarlierInstallation::FirstExisting(const QStringList &paths)
{
    const auto found = std::ranges::find_if(paths, CommonProcs::FileExists);
    return found == paths.end() ? QString() : *found;
}

QString EarlierInstallation::File(const QString &name) const
{
    return PreviousAppPath.isEmpty() ? QString() : CommonProcs::PathJoin(PreviousAppPath, name);
}
