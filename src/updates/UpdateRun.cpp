/*
 * Carries out one update check from the version file to the program installers and tells how it
 * ended. GetAll asks m_checker about one file after another, and Check gathers the results in
 * m_updated, m_failed and m_declined. A failure of the version file or of a store is also named in
 * m_counted, from which CountFailure works out whether a failure page is due. TellOutcome then
 * speaks to the user, or MakeBulletinOf puts the page where a bulletin would lie when nobody asked
 * for the check. During all this the host's other functions are disabled.
 */
#include "updates/UpdateRun.h"

#include "core/CCompanyInfo.h"
#include "core/GlobalModule.h"
#include "core/MainWindowHost.h"
#include "core/ShippedData.h"
#include "core/Switches.h"
#include "core/UpdateSite.h"
#include "core/modRankora.h"
#include "platform/CommonModule.h"
#include "platform/FailSafe.h"
#include "platform/SettingsFile.h"
#include "updates/CUpdateLogMgr.h"
#include "updates/Installer.h"
#include "updates/UpdateDownload.h"
#include "updates/UpdateHost.h"

#include <QLocale>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using Questions::Icon;

namespace {
constexpr QStringView Section = u"Check Update";
// Four hours; CountFailure compares it with the age of the noted failure.
constexpr int MinutesUntilReported = 240;
constexpr int FailurePageTimeout = 45;
const QString ConfigErrDate = u"ConfigErrDate"_s;
const QString VerErrDate = u"VerErrDate"_s;

VersionNumber VersionOf(const KeyedDataFile &store)
{
    return Versions::FromText(store.GetText(u"Version"_s));
}

// Has the same name as the overload above so that GetKBFile can be written once for both kinds of
// store; Reload is overloaded for the same reason.
VersionNumber VersionOf(const CDataStore &store)
{
    return Versions::FromNumber(AppInfo::StoreVersion(store.FileName()));
}

/// Both answer with the description of the release.
QString Reload(KeyedDataFile &store, const QString &file)
{
    store.Load(AppInfo::InProgramFolder(file));
    return store.GetText(u"VersionDescription"_s);
}

QString Reload(CDataStore &store, const QString &)
{
    store.Load();
    // The description is read from the current record, so the reloaded store has to stand on its
    // first one.
    store.FirstRecord();
    return store.GetRecordValue(u"VersionDescription"_s);
}

void TellOfNewKnowledge(const QString &releases)
{
    constexpr QStringView SuppressKey = u"SurpressKBNotification";
    // Returns before anything is asked, so m_bCriticUpdateCancel keeps the value it had.
    if (SettingsFile::Read(u"Critic", SuppressKey) == u"YES")
        return;
    MainWindowHost &window = MainWindowHost::Required();
    Questions::Box box{
        .Text =
            GetLocalizedText(10506,
                             u"A new update of the knowledge base has been downloaded. It will update the "
                             "advice given in the Zara Veveda and, in some cases, how the Page Builder "
                             "generates pages."_s)
            + u"\r\n\r\n"_s + releases,
        .Title = u"Update Notification"_s,
        .Picture = Icon::Information,
        .CheckBoxText = u"&Do not prompt again"_s};
    // This button is the one that answer 2 stands for below.
    if (window.m_bCriticUpdateAllowCancel)
        box.Buttons += GetLocalizedText(10515, u"Cancel Mission"_s);
    CUpdateLogMgr::LogEvent(box.Text);
    window.m_bCriticUpdateCancel = Questions::Ask(box) == 2;
    if (box.CheckBoxValue)
        SettingsFile::Write(u"Critic", SuppressKey, u"YES"_s);
}

/// As a clock's minute hand counts them.
qint64 MinutesSince(double date)
{
    // Both times are cut to full minutes before they are subtracted, so 10:00:59 and 10:01:00 are
    // one minute apart, though only a second has passed.
    const auto minute = [](double days) { return Dates::ToDateTime(days).toSecsSinceEpoch() / 60; };
    return minute(Dates::Now()) - minute(date);
}

/// Nobody has asked for the check: the page comes as the bulletin of the next results.
void MakeBulletinOf(const QString &failurePage)
{
    // The same name as the ordinary bulletin in GetAll, so this page takes its place in the
    // program folder.
    const QString name = u"bulletin2.htm"_s;
    const UpdateDownload page(name);
    // There is no version entry for this page, so nothing but the status and a body that is not
    // empty is tested. A failure throws, and GetUpdates calls this through FailSafe::Quietly.
    page.Fetch({.URL = failurePage, .Timeout = FailurePageTimeout, .EmulateNetscape = true});
    const QString link = GetLocalizedText(
        10448, u"To proceed to the {@OpenTag1}Report menu{@CloseTag1} {@OpenTag2}click here{@CloseTag2}."_s,
        {{u"{@OpenTag1}"_s, u"<strong>"_s},
         {u"{@CloseTag1}"_s, u"</strong>"_s},
         {u"{@OpenTag2}"_s, u"<a href=\"menu.htm\">"_s},
         {u"{@CloseTag2}"_s, u"</a>"_s}});
    const QString path = page.Install();
    // Reads the installed page back and puts the link in place of the mark. A page without the
    // mark keeps its text.
    GlobalModule::WriteFileInDeclaredCharset(
        path,
        GlobalModule::ReadFileInDeclaredCharset(path).replace(
            "<!-- PLACE MENU LINK HERE -->"_L1,
            u"<CENTER><p align=\"center\"><big><big>%1</big></big></P></CENTER>"_s.arg(link)));
}
} // namespace

UpdateRun::UpdateRun(UpdateHost &host)
    : m_host(host)
    , m_checker(host)
{
}

bool UpdateRun::GetUpdates(bool bConnect, bool bVerbose, bool bGetBulletin)
{
    if (!UpdateSite::IsSet()) {
        if (bVerbose)
            Questions::Tell(u"No update site is set: see \"Updates\" in the help for how to name one."_s,
                            GetLocalizedText(5028, u"Updates"_s));
        return false;
    }
    // Nothing would be installed before it, and "no new updates" would not be true.
    if (bVerbose && !Installer::Pending().isEmpty()) {
        // The answer does not matter here: even when the installer goes on waiting, no check is
        // made and the call counts as a success.
        Installer::OfferPending(m_host);
        return true;
    }

    m_host.DisableAllFunctions(true);
    OfferStop(true);
    // Frees the window on every way out, including an exception. It fires after the outcome has
    // been told, so the other functions are still disabled while those messages are open. The Stop
    // button goes first, then the functions come back.
    const auto idleAgain = qScopeGuard([this] {
        OfferStop(false);
        m_host.DisableAllFunctions(false);
        GlobalModule::CLEARSTATUS();
    });
    try {
        // Without bConnect the connection is taken for granted. A connection that is not had sets
        // m_failed but leaves m_counted alone, so the user hears of an error without the failure
        // page; an exception below does the same.
        if (!bConnect || modRankora::ESTABLISHCONNECTION(false))
            GetAll(bGetBulletin);
        else
            m_failed = true;
    } catch (const std::exception &error) {
        FailSafe::ReportError(error);
        m_failed = true;
    }

    // A full disk must not keep the user from hearing of it, nor a mission from starting.
    QString failurePage;
    // If this throws, failurePage stays empty and TellOutcome falls back on its general error
    // message.
    FailSafe::Quietly([&] { failurePage = CountFailure(); });
    if (bVerbose)
        TellOutcome(failurePage);
    else if (!failurePage.isEmpty())
        FailSafe::Quietly([&] { MakeBulletinOf(failurePage); });
    // A check that the user stopped, or that found nothing new, is a success too.
    return !m_failed;
}

void UpdateRun::GetAll(bool bGetBulletin)
{
    using namespace GlobalModule;
    SetStatus(GetLocalizedText(10439, u"Checking for updated version of %1."_s,
                               {{u"%1"_s, AppInfo::ProductName()}}),
              0, 0, false, true);
    // Has to come first, because the later checks go by what this file lists.
    if (!m_checker.GetVerFile(u"rk_3.ver"_s)) {
        // A false answer covers both a stop by the user and a real failure. Only the latter may
        // count toward the failure page.
        m_declined = m_checker.UserCanceled();
        if (m_declined)
            return;
        m_failed = true;
        m_counted = Failure::VersionFile;
        return;
    }
    const bool bulletins = bGetBulletin && Switches::Bulletins.IsOn();
    // The chain ends at the first step that answers false, and the remaining files are then left
    // for another check. Without bulletins the second step passes at once. GetStore and
    // GetBulletin answer true when there was simply nothing newer, so that does not break the
    // chain.
    const bool goesOn = GetStore(EngineDefinitionStore, AppInfo::EngineStoreFileName(), u"Zevazezu"_s,
                                 &LatestEngineConfigVersion)
        && (!bulletins || (GetBulletin(u"bulletin2.htm"_s, {}) && GetBulletin(u"KBBulletin.htm"_s, u"KB"_s)))
        && GetStore(SubmitterEngineStore, u"submitter30.cfg"_s, u"Submitter"_s, &LatestSubmitterConfigVersion)
        && GetStore(CriticKnowledge, u"pckb_30.cfg"_s, u"Zara Veveda"_s);
    if (!goesOn)
        return;
    // This can end in a question to the user, whom an unattended run does not have.
    if (!UnattendedRun)
        GETKBSUBSCRIPTIONS();
    // Comes last, since an installer that is started ends this program and would cut off whatever
    // followed.
    GetPrograms();
}

/// Nothing else can be pressed during a check, and a site may take its time.
void UpdateRun::OfferStop(bool running)
{
    // Cleared at both ends of a check: a press from before must not stop this one, and a press
    // during this one must not linger.
    m_host.StoppedFromEXEUpload = false;
    // Has to be set before the toolbar is updated, because the Stop button follows this flag.
    // Without a toolbar there is no button to offer, and the flag stays false.
    GlobalModule::ProgramDownloadRunning = running && GlobalModule::ToolbarShown;
    m_host.UpdateToolbarFromMenus();
}

bool UpdateRun::Check(const QString &file, VersionNumber version, const QString &title)
{
    const auto mode = GlobalModule::UnattendedRun ? CUpdates::Mode::Unattended : CUpdates::Mode::Interactive;
    const bool installed = m_checker.CheckUpdate(file, version, mode, title);
    // m_checker remembers just its latest check, so the results are added up here. One failure
    // among many files thus marks the whole run as failed, even if later files succeed.
    m_updated |= installed;
    m_failed |= m_checker.UpdateError();
    m_declined |= m_checker.UserCanceled();
    return installed;
}

bool UpdateRun::GetStore(KeyedDataFile &store, const QString &file, const QString &title, int *latestVersion)
{
    if (Check(file, VersionOf(store), title)) {
        // The new file is on the disk, but the store in memory still holds the old one until it is
        // loaded again.
        Reload(store, file);
    } else if (!MayGoOn()) {
        // A stop by the user also leads here, and must not count as a failure of the site.
        if (m_checker.UpdateError())
            m_counted = Failure::Configuration;
        return false;
    }
    // Done whether or not anything was installed, as long as the site lists the file; otherwise
    // the former value stays. Dividing by the number that stands for version 1 and cutting off the
    // fraction leaves the whole part, so 12.5 is kept as 12.
    if (latestVersion && m_checker.Entry())
        *latestVersion = int(m_checker.Entry()->Version / Versions::FromNumber(1));
    return true;
}

bool UpdateRun::GetBulletin(const QString &file, const QString &keyPrefix)
{
    // The prefix keeps the settings of the two bulletins apart: with "KB" this reads "KBBulletin",
    // with the empty one "Bulletin".
    const QString seen = SettingsFile::Read(Section, QString(keyPrefix + u"Bulletin"_s));
    if (!Check(file, Versions::FromText(seen), u"Bulletin"_s))
        return MayGoOn();
    // Check has just found a newer version, which takes an entry, so it is there to be read.
    const UpdateEntry &entry = *m_checker.Entry();
    const auto write = [&](const QString &key, const QString &value) {
        SettingsFile::Write(Section, QString(keyPrefix + key), value);
    };
    // Where the decimal sign is a comma, "3,5" is stored as "3.5", so the setting looks the same
    // in every locale. It goes under another key than the one read above, so this method alone
    // does not change which bulletin counts as seen.
    write(u"BulletinTemp"_s, Versions::ToText(entry.Version).replace(QLocale().decimalPoint(), u"."_s));
    write(u"OfferExpireDays"_s, QString::number(entry.ExpireDays));
    write(u"DaysBetweenBulletins"_s, QString::number(entry.DaysBetweenBulletins));
    return true;
}

void UpdateRun::GETKBSUBSCRIPTIONS()
{
    using namespace GlobalModule;
    bool GotNewKB = false;
    bool allWell = true;
    QString NewConfigMsg;
    QString LastConfigMsg;
    const auto get = [&](auto &store, const QString &title, const QString &shortName) {
        // The advice of another language has a file name of its own.
        const auto release = GetKBFile(store, CommonProcs::GetFileName(store.FileName()), title);
        // A failure is remembered but does not end the series: the remaining stores are still
        // asked for.
        allWell &= release || MayGoOn();
        GotNewKB |= release.has_value();
        // The exchange remembers this description and gives back the one before it, so neighbours
        // with the same text appear once. Descriptions A, A, B give two lines, while A, B, A give
        // three. A store without a description changes nothing here.
        if (release && !release->isEmpty() && *release != std::exchange(LastConfigMsg, *release))
            NewConfigMsg += shortName + u" - "_s + *release + u"\r\n"_s;
    };
    const QString engines = GetLocalizedText(10507, u"Search Engine KB"_s);
    const QString critic = u"Zara Veveda KB"_s;
    get(EngineAverages, u"Search Engine Knowledge Base"_s, engines);
    get(EngineAveragesPT, u"Search Engine Knowledge Base - Part 2"_s, engines);
    get(EngineAveragesSG, u"Search Engine Knowledge Base - Part 3"_s, engines);
    get(CriticRules, u"Zara Veveda Knowledge Base"_s, critic);
    get(CriticSources, u"Zara Veveda Knowledge Base - Part 2"_s, critic);
    // If one of the stores went wrong, the new ones stay in use but are not announced.
    if (GotNewKB && allWell)
        TellOfNewKnowledge(NewConfigMsg);
}

// No value means that nothing was installed, and an empty text that the new store has no
// description. The caller needs the difference: the second still counts as new knowledge.
template <class Store>
std::optional<QString> UpdateRun::GetKBFile(Store &KB, const QString &KBFile, const QString &title)
{
    if (!Check(KBFile, VersionOf(KB), title))
        return std::nullopt;
    return Reload(KB, KBFile);
}

void UpdateRun::GetPrograms()
{
    GlobalModule::ProgramVersionNumber = Versions::OfProgram();
    // A beta that is taken ends the search; otherwise the regular installers are tried.
    if (Switches::DownloadBetas.IsOn() && Check(u"rkopalbeta"_s, Versions::OfProgram(), u"Beta"_s))
        return;
    const QString prefix = SettingsFile::Read(u"Settings", u"RecieveInternalBuilds").trimmed();
    // Installers with the prefix go first: "x_" asks for "x_rkopalupd.exe" and its companions.
    // When none of them is used, the plain names follow.
    if (prefix.isEmpty() || !GetProgramUpdates(prefix))
        GetProgramUpdates({});
}

bool UpdateRun::GetProgramUpdates(const QString &sSpecialProfilePrefix)
{
    using Tool = UpdateHost::Tool;
    static const std::pair<Tool, QString> tools[] = {
        {Tool::Tethermark, u"tk3upd.exe"_s},
        {Tool::Tagsmith, u"ts3upd.exe"_s},
        {Tool::Cloakwell, u"cw3upd.exe"_s},
    };
    bool done = GetModuleUpdate(sSpecialProfilePrefix + u"rkopalupd.exe"_s, Versions::OfProgram());
    // Entry belongs to the latest check, so it has to be read before the loop below asks about
    // other files.
    if (m_checker.Entry())
        GlobalModule::LatestProgramVersion = m_checker.Entry()->Version;
    for (const auto &[tool, installer] : tools) {
        const std::optional<VersionNumber> version = m_host.ToolVersion(tool);
        // One installer at most is used in a pass, as `done` shuts out the rest. Tools that are
        // not installed are passed over, and so is everything after a stop by the user.
        if (version && !done && !m_checker.UserCanceled())
            done = GetModuleUpdate(sSpecialProfilePrefix + installer, *version);
    }
    return done;
}

bool UpdateRun::GetModuleUpdate(const QString &installer, VersionNumber version)
{
    // This test bypasses Check, so its result does not touch the flags of the run. Only a newer
    // version leads to the second call, which does the work and is counted.
    if (!m_checker.CheckUpdate(installer, version, CUpdates::Mode::TestOnly, u"EXE"_s))
        return false;
    return Check(installer, version, {});
}

QString UpdateRun::CountFailure() const
{
    KeyedDataFile &user = GlobalModule::UserStore;
    // A run without a counted failure wipes both noted times, so the next failure starts from
    // nothing.
    if (m_counted == Failure::None) {
        user.SetValue(ConfigErrDate, QVariant::fromValue(DateValue()));
        user.SetValue(VerErrDate, QVariant::fromValue(DateValue()), true);
        return {};
    }
    const bool ofVersionFile = m_counted == Failure::VersionFile;
    const QString &key = ofVersionFile ? VerErrDate : ConfigErrDate;
    const double noted = user.GetValue(key).value<DateValue>().Days;
    // A failure with no noted time, or less than 240 minutes after it, just notes its own time.
    // With 8:00 noted, one at 11:59 notes 11:59 and gives no page; one at 12:00 instead gives the
    // page and leaves 8:00 noted, so a further failure gives it again.
    if (noted == 0 || MinutesSince(noted) < MinutesUntilReported) {
        user.SetValue(key, QVariant::fromValue(DateValue{Dates::Now()}), true);
        return {};
    }
    const QString page = CCompanyInfo::Page(u"/rkerror/failedupdate-configs.asp?err="_s
                                            + (ofVersionFile ? u"ver"_s : u"cfg"_s));
    // Without a web site to fall back on, the user's own address is all there is.
    if (ofVersionFile && !page.isEmpty())
        SettingsFile::Write(u"Settings", u"UpdateVerURL", {});
    return page;
}

void UpdateRun::TellOutcome(const QString &failurePage) const
{
    const QString errorTitle = u"Error Downloading Updates"_s;
    // The order of the cases matters: a failure is told even when some files were updated, since
    // "You are now current" would not be true then.
    if (!failurePage.isEmpty()) {
        Questions::Tell(
            10441,
            u"There have been two failed attempts to retrieve updates from the server. Your browser "
            "will now be loaded to allow you to view further information on the problem."_s,
            10442, errorTitle, Icon::Warning);
        m_host.OpenURL(failurePage);
    } else if (m_failed) {
        QString text = GetLocalizedText(
            10443,
            u"There was an error attempting to retrieve updates. The server may be temporarily "
            "unavailable. Please try again later."_s);
        if (!m_checker.Problem().isEmpty())
            text += u"\r\n\r\n"_s + m_checker.Problem();
        Questions::Tell(text, GetLocalizedText(10442, errorTitle), Icon::Warning);
    } else if (m_updated) {
        // With an installer set aside the program is not current yet, so this message is left out.
        if (Installer::Pending().isEmpty())
            Questions::Tell(10444, u"One or more updates were retrieved. You are now current."_s, 10445,
                            u"Updates Found"_s);
    } else if (!m_declined) {
        // After a stop or a No from the user nothing is said, because it is not known whether
        // there was more to get.
        Questions::Tell(10446, u"No new updates were found. You have the current version."_s, 10447,
                        u"No Updates Found"_s);
    }
}
