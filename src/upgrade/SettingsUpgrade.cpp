#include "upgrade/SettingsUpgrade.h"

#include "core/modRankora.h"
#include "missions/EmailSettings.h"
#include "missions/MissionFile.h"
#include "platform/SameFile.h"
#include "platform/KeyedDataFile.h"
#include "platform/RunTimeError.h"
#include "platform/SettingsFile.h"
#include "platform/SystemSettings.h"
#include "platform/TextCipher.h"
#include "upgrade/EarlierInstallation.h"
#include "upgrade/StoredTexts.h"

using namespace Qt::StringLiterals;

namespace {
/// False when there is no such file.
bool TakeOver(const EarlierInstallation &earlier, const QString &source, const QString &target)
{
    if (!CommonProcs::FileExists(source))
        return false;
    MissionModule::KeepBackup(target);
    modRankora::FileCopy(source, target);
    StoredTexts::AdoptPasswords(target, {earlier.PreviousAppPath});
    return true;
}

void AdjustSettings()
{
    using SettingsFile::Write;
    for (const QString &key : {u"Version"_s, u"OVer"_s, u"Path"_s})
        Write(u"Application", key, {});
    Write(u"Application", u"WebPageEditorPath", SettingsFile::Read(u"Critic", u"EditorName"));
    Write(u"Critic", u"EditorName", {});
    Write(u"Generator", u"DefaultTemplate", AppInfo::InProgramFolder(u"default-template300.htm"_s));
}

/// Throws RunTimeError for a damaged file, which a save would replace by a nearly empty one.
KeyedDataFile UserStore()
{
    KeyedDataFile user;
    if (!user.Load(AppInfo::UserStoreFile()) && CommonProcs::FileExists(AppInfo::UserStoreFile()))
        throw RunTimeError(ErrorNumber::PathFileAccess, u"SettingsUpgrade"_s,
                           u"Cannot read %1."_s.arg(AppInfo::UserStoreFile()));
    return user;
}

void EncryptLogonCredentials()
{
    KeyedDataFile user = UserStore();
    for (const QString &key : {u"RASUserName"_s, u"RASUserPassword"_s}) {
        if (const QString value = user.GetText(key); !value.isEmpty() && !TextCipher::IsEnciphered(value))
            user.SetValue(key, TextCipher::EncryptPassword(value), true);
    }
}
} // namespace

void SettingsUpgrade::UpgradeSettingsFiles(const EarlierInstallation &earlier)
{
    const auto first = EarlierInstallation::FirstExisting;
    const QString windows = EarlierInstallation::WindowsDirectory();
    const QString settings = first({earlier.File(u"rankor20.ini"_s), windows + u"/rankor20.ini"_s,
                                    windows + u"/rankor2.ini"_s, windows + u"/rankor.ini"_s});
    if (TakeOver(earlier, settings, AppInfo::SettingsFile()))
        AdjustSettings();

    const QString user = first({earlier.File(u"rkuser20.cfg"_s), windows + u"/rkuser20.cfg"_s});
    const QString olderUser = first({windows + u"/rkuser2.cfg"_s, windows + u"/rkuser.cfg"_s});
    if (!TakeOver(earlier, user, AppInfo::UserStoreFile())
        && TakeOver(earlier, olderUser, AppInfo::UserStoreFile()))
        EncryptLogonCredentials();

    if (CommonProcs::IsSameFile(earlier.PreviousAppPath, AppInfo::ProgramFolder()))
        return;
    TakeOver(earlier, earlier.File(u"custom.cfg"_s),
             AppInfo::InProgramFolder(AppInfo::CustomEngineFileName()));
    TakeOver(earlier, earlier.File(u"submitter.dat"_s),
             AppInfo::InProgramFolder(AppInfo::SubmitterFileName()));
}

void SettingsUpgrade::UpgradeConnectionSettings()
{
    const QString absent = u"*DEF*"_s;
    const auto CopyConnectionSetting = [&](const QString &key, const QString &value) {
        if (value != absent)
            CommonProcs::SetConnectionSetting(key, value);
    };
    KeyedDataFile user = UserStore();
    for (const QString &key : {u"RASEntryName"_s, u"RASUserName"_s, u"RASUserPassword"_s, u"AutoConnect"_s,
                               u"HangUpPrompt"_s, u"ConnectionPreference"_s, u"ConnectionPreference2"_s}) {
        CopyConnectionSetting(key, user.GetText(key, absent));
        user.DeleteValue(key);
    }
    for (const QString &key : {u"ProxyServer"_s, u"HTTPPort"_s, u"ProxyType"_s, u"ProxyInitialized"_s,
                               u"DedicatedTimeout"_s, u"AllowBlankPassword"_s}) {
        CopyConnectionSetting(key, SettingsFile::Read(u"Connecting", key, absent));
        SettingsFile::Write(u"Connecting", key, {});
    }
    user.Save();
}

void SettingsUpgrade::UpgradeSMTPSettings()
{
    KeyedDataFile user = UserStore();
    KeyedDataFile program;
    program.Load(AppInfo::InProgramFolder(AppInfo::ProgramStoreFileName()),
                 SystemSettings::ProtectedDataPassPhrase());
    if (program.HasValue(u"SMTPtemplate"_s) && !CommonProcs::FileExists(program.GetText(u"SMTPtemplate"_s)))
        program.DeleteValue(u"SMTPtemplate"_s);

    const struct {
        QString From;
        QString To;
        QString Substitute{};
    } keys[] = {
        {u"SMTPfrom"_s, u"SMTPfrom"_s},
        {u"SMTPsubject"_s, u"SMTPreporterSubject"_s},
        {u"SMTPtemplate"_s, u"SMTPreporterTemplate"_s,
         DefaultEmailTemplate::Path(DefaultEmailTemplate::Kind::Ranking)},
        {u"SMTPserver"_s, u"SMTPserver"_s, CommonProcs::GetDefaultSmtpServer()},
    };
    for (const auto &key : keys) {
        const QString stored = program.GetText(key.From);
        const QString value = stored.isEmpty() ? key.Substitute : stored;
        if (value.isEmpty() || !user.GetText(key.To).isEmpty())
            continue;
        user.SetValue(key.To, value);
        if (program.HasValue(key.From))
            program.DeleteValue(key.From);
    }
    // The new home first: a failure between the two loses nothing.
    for (KeyedDataFile *store : {&user, &program}) {
        if (store->Changed())
            store->Save();
    }
}
