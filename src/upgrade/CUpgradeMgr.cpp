#include "upgrade/CUpgradeMgr.h"

#include "core/GlobalModule.h"
#include "platform/SameFile.h"
#include "platform/CommonModule.h"
#include "platform/ConnectHandler.h"
#include "platform/NamedEvent.h"
#include "platform/RegistryKey.h"
#include "platform/Screen.h"
#include "platform/SettingsFile.h"
#include "upgrade/MissionMigration.h"
#include "upgrade/ScheduledEvents.h"
#include "upgrade/SettingsUpgrade.h"
#include "upgrade/TemplateUpgrade.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr QStringView Section = u"Application";
constexpr QStringView MarkKey = u"Upgraded";
const QString CurrentMark = u"3.0D"_s;

/// Only while the present scheduler starts by itself in their place.
void RemoveOldSchedulerLinks()
{
    const QString startup = RegistryKey::GetValue(
        u"HKEY_CURRENT_USER"_s, uR"(Software\Microsoft\Windows\CurrentVersion\Explorer\Shell Folders)"_s,
        u"Startup"_s);
    if (startup.isEmpty()
        || !CommonProcs::FileExists(CommonProcs::PathJoin(startup, AppInfo::SchedulerLinkName())))
        return;
    for (const QString &link : {u"rksched20.lnk"_s, u"rksched2.lnk"_s})
        CommonModule::RemoveFile(CommonProcs::PathJoin(startup, link));
}

QString MigrationText(bool bShownFromMenu)
{
    return bShownFromMenu
        ? u"You may copy or move your mission, data, and result files to a new folder. Normally this is done "
          "when you migrate from a previous version.  Some data files will be required to remain in the "
          "application folder."_s
        : u"A previous version of Rankora was found on your machine.   While you can share your mission "
          "files between both versions, it's recommended you copy or move your files to a new version 3 "
          "folder at this time.  Only Move your files if you're ready to delete your previous version of "
          "Rankora and use version 3 exclusively."_s;
}
} // namespace

namespace MainProgram {

bool CUpgradeMgr::Upgraded()
{
    return SettingsFile::Read(Section, MarkKey) == CurrentMark;
}

bool CUpgradeMgr::IsAwaited()
{
    // A word of its own: a mission may be called "upgrade".
    const QString commandLine = GlobalModule::CommandLine();
    return commandLine.contains(" UPGRADE "_L1, Qt::CaseInsensitive)
        || commandLine.contains(" -UPGRADE "_L1, Qt::CaseInsensitive);
}

void CUpgradeMgr::SignalUpgradeDone()
{
    if (NamedEvent done; IsAwaited() && done.Open(u"RK3UpgradeEvent"_s))
        done.Set();
}

bool CUpgradeMgr::Upgrade()
{
    if (Upgraded())
        return false;
    const QString oldMark = SettingsFile::Read(Section, MarkKey);
    SettingsFile::Write(Section, MarkKey, CurrentMark); // whatever follows, nobody is asked twice
    if (oldMark < CurrentMark)
        SettingsFile::Write(Section, u"TemplateTheme", u"3"_s);
    if (oldMark == u"3.0" || oldMark == u"3.0B" || oldMark == u"3.0C")
        return false;
    FailSafe::Quietly(RemoveOldSchedulerLinks);
    if (!WantsSettings())
        return false;

    const BusyPointer busy;
    Handlers::Guard([this] { SettingsUpgrade::UpgradeSettingsFiles(m_earlier); });
    Handlers::Guard(SettingsUpgrade::UpgradeConnectionSettings);
    Handlers::Guard(SettingsUpgrade::UpgradeSMTPSettings);
    Handlers::Guard(TemplateUpgrade::UpgradeReportTemplates);
    SettingsFile::Write(Section, MarkKey, CurrentMark); // the copied settings lack it
    return true;
}

bool CUpgradeMgr::WantsSettings() const
{
    return !m_earlier.PreviousExePath.isEmpty()
        && Questions::Confirm(
            GetLocalizedText(10521,
                             u"A previous version of %1 was found in %2. Would you like to copy "
                             "your existing %1 settings for use in %3?"_s,
                             {{u"%1"_s, AppInfo::ProductName()},
                              {u"%2"_s, m_earlier.PreviousAppPath},
                              {u"%3"_s, AppInfo::ProductName() + u" 3.0"_s}}),
            GetLocalizedText(10522, u"Copy Settings?"_s));
}

void CUpgradeMgr::UpgradeDataFiles(bool bShownFromMenu, const Chooser &choose)
{
    if (!bShownFromMenu && CommonProcs::IsSameFile(m_earlier.PreviousAppPath, AppInfo::ProgramFolder()))
        return;
    choose(MigrationText(bShownFromMenu),
           {.SourceFolder = m_earlier.PreviousAppPath,
            .DestinationFolder = AppInfo::ProgramFolder(),
            .ReporterResultsFolder = AppInfo::InProgramFolder(u"Results"_s),
            .SubmitterResultsFolder = AppInfo::InProgramFolder(u"Submitter Results"_s)},
           [&](const MigrationChoices &choices) { Migrate(choices, bShownFromMenu); });
}

void CUpgradeMgr::Migrate(const MigrationChoices &choices, bool bShownFromMenu)
{
    MissionMigration migration(choices, m_earlier);
    Handlers::Guard([&] {
        const BusyPointer busy;
        migration.Run();
        if (!bShownFromMenu)
            return;
        QString text = u"Your missions have been migrated!"_s;
        if (const QStringList kept = migration.KeptFolders(); !kept.isEmpty())
            text += u"\r\n\r\nThese folders hold other files, too, which stay there:\r\n"_s
                + kept.join(u"\r\n"_s);
        Questions::Tell(text, u"Migration Complete"_s);
    });
    m_migrated = migration.Missions();
    GlobalModule::CLEARSTATUS();
}

void CUpgradeMgr::UpgradeScheduler() const
{
    ScheduledEvents::UpgradeScheduler(m_earlier, m_migrated);
}
} // namespace MainProgram
