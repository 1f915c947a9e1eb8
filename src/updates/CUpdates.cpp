/*
 * Checks a file's entry in the downloaded version list and, if it is newer, brings the update in.
 * GetVerFile must have filled m_versions before CheckUpdate can find anything. Update prefers a
 * complete installer and falls back to the single file in an interactive check. The steps share
 * m_check, whose UserCanceled and UpdateError tell a user's refusal from a failure, while
 * m_stopped outlasts the single check. Errors in the downloads are caught by Succeeds, logged and
 * turned into another attempt or a false result.
 */
#include "updates/CUpdates.h"

#include "core/GlobalModule.h"
#include "core/UpdateSite.h"
#include "platform/CommonModule.h"
#include "platform/RunTimeError.h"
#include "platform/Screen.h"
#include "platform/SettingsFile.h"
#include "updates/CUpdateLogMgr.h"
#include "updates/Installer.h"
#include "updates/SignedProgram.h"
#include "updates/UpdateDownload.h"
#include "updates/UpdateHost.h"

#include <QRandomGenerator>
#include <QScopeGuard>

#include <algorithm>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using Questions::Icon;

namespace {
constexpr int VersionFileTimeout = 45;

void ShowAndLog(const QString &text)
{
    GlobalModule::SetStatus(text, 0, 0, false, true);
}

QString UpdateTitle()
{
    return GetLocalizedText(5301, u"Update"_s);
}

/// Each once, and in an order of chance, so that the mirrors share the load.
QStringList Shuffled(QStringList addresses)
{
    addresses.removeDuplicates();
    std::shuffle(addresses.begin(), addresses.end(), *QRandomGenerator::global());
    return addresses;
}
} // namespace

CUpdates::CUpdates(UpdateHost &host)
    : m_host(host)
{
}

// Only RunTimeError is turned into false; other exceptions pass through. The description stays in
// m_problem until the next failure replaces it.
template <class Work> bool CUpdates::Succeeds(Work work)
{
    try {
        work();
        return true;
    } catch (const RunTimeError &error) {
        m_problem = error.Description;
        CUpdateLogMgr::LogEvent(m_problem);
        return false;
    }
}

bool CUpdates::GetVerFile(const QString &sFileName)
{
    const BusyPointer busy(Screen::BusyArrow);
    ShowAndLog(GetLocalizedText(5300, u"Checking available update versions."_s) + u".."_s);
    // Emptied first, so that a failed download leaves no entries of an earlier list and the result
    // is false.
    m_versions = VersionFile();
    Succeeds([&] {
        const UpdateDownload file(sFileName);
        file.Fetch({.URL = UpdateSite::VersionFileAddress(sFileName),
                    .Timeout = VersionFileTimeout,
                    .Cancelled = [this] { return IsStopConfirmed(); }});
        m_versions = VersionFile(file.Text());
    });
    return !m_versions.IsEmpty();
}

bool CUpdates::CheckUpdate(const QString &sFileName, VersionNumber CurrVersion, Mode mode,
                           const QString &sUserName)
{
    // Replaced as a whole, so that no error or refusal of the previous file carries over. Only a
    // confirmed stop does, through m_stopped, and it ends the checks of all further files at once.
    m_check = {.FileName = sFileName,
               .UserName = sUserName,
               .CurrVersion = CurrVersion,
               .Interactive = mode == Mode::Interactive,
               .Entry = m_versions.Entry(sFileName, UpdateSite::FileAddress(sFileName)),
               .UserCanceled = m_stopped};
    if (m_stopped)
        return false;
    // An equal version is not newer. The entry is tested for null first, and later steps rely on
    // that.
    const bool isNewer = Entry() && Entry()->Applies() && Entry()->Version > CurrVersion;
    if (!isNewer || mode == Mode::TestOnly)
        return isNewer;

    // From here on the status line is cleared on every way out, after the error message has been
    // shown.
    const auto tidy = qScopeGuard(GlobalModule::CLEARSTATUS);
    const bool updated = MayInstall() && Update();
    if (UpdateError() && m_check.Interactive && !Entry()->ErrorMsg.isEmpty())
        Questions::Tell(Entry()->ErrorMsg, GetLocalizedText(5309, u"Update Error"_s), Icon::Warning);
    return updated;
}

bool CUpdates::MayInstall()
{
    // An installer that already waits to be run would be joined by a second one, so nothing more
    // is fetched until it is gone.
    if (!Installer::Pending().isEmpty() || GlobalModule::DeepSearchActive)
        return false;
    // Without a prompt, or in an unattended check, the update goes ahead unasked.
    m_check.UserCanceled = m_check.Interactive && !Entry()->UpdatePrompt.isEmpty()
        && !Questions::Confirm(Entry()->UpdatePrompt, UpdateTitle());
    return !UserCanceled();
}

bool CUpdates::Update()
{
    NoteInRunLog();
    QString exitPrompt = Entry()->ExitPrompt;
    if (!Entry()->InstallExeUrls.isEmpty()) {
        // An empty path means refusal, a stop or failure at every address. UserCanceled separates
        // the first two from the last.
        if (const QString installer = DownloadInstaller(); !installer.isEmpty())
            return UseInstaller(installer);
        if (UserCanceled())
            return false;
        // An unattended check ends with an error here; with a user present the single file is
        // tried instead.
        if (!m_check.Interactive) {
            m_check.UpdateError = true;
            return false;
        }
        GlobalModule::SetStatus({});
        if (exitPrompt.isEmpty())
            exitPrompt = u"The new version could not be downloaded; one more address will be tried. Do you "
                         "want to exit afterwards?"_s;
    }

    // Asked before the download, so that Cancel still leaves everything as it was.
    const bool exit = AskToExit(exitPrompt);
    if (UserCanceled())
        return false;
    // An unattended check has nobody to look at a page, so it downloads the file even if the entry
    // asks for browsing.
    if (m_check.Interactive && Entry()->BrowseFileUrl)
        Browse(Entry()->FileUrl);
    else if (!DownloadUpdate())
        return false;
    if (exit)
        m_host.TERMINATEPROGRAM(false);
    return !(Entry()->BrowseFileUrl && UpdateError());
}

void CUpdates::NoteInRunLog() const
{
    QString notice = Entry()->UpdatePrompt;
    if (!GlobalModule::UnattendedRun || notice.isEmpty()
        || !m_check.FileName.endsWith(".EXE"_L1, Qt::CaseInsensitive))
        return;
    // The question is cut from the prompt because nobody can answer it in the log. The rest is
    // escaped, since the log line is HTML.
    notice.remove(GetLocalizedText(5302, u"Download it now?"_s));
    GlobalModule::UpdateLog({}, u"<font color=\"red\">"_s + notice.toHtmlEscaped() + u"</font>"_s, {});
}

QString CUpdates::DownloadInstaller()
{
    m_check.UserCanceled = !MayDownloadInstaller();
    if (UserCanceled())
        return {};
    // Each address gets one attempt. A failure in any step leaves the path empty, and the loop
    // goes on to the next address.
    for (const QString &address : Shuffled(Entry()->InstallExeUrls)) {
        ShowAndLog(GetLocalizedText(5304, u"Downloading the new version, please wait..."_s));
        QString installer;
        Succeeds([&] {
            const BusyPointer busy(Screen::BusyArrow);
            const UpdateDownload file(m_check.FileName);
            file.Fetch({.URL = address,
                        .Timeout = Entry()->Timeout,
                        .UserDescription = GetLocalizedText(5305, u"Program Update"_s),
                        .GaugeMaximum = Entry()->ExeFileSize,
                        .Cancelled = [this] { return IsStopConfirmed(); }});
            // Size and signature are checked before Keep, so no path is handed on for a file that
            // fails either.
            file.RequireSize(Entry()->ExeFileSize);
            file.RequireSignature();
            if (!UserCanceled()) // its last byte may have come while the user was asked
                installer = file.Keep();
        });
        if (!installer.isEmpty() || UserCanceled())
            return installer;
        ShowAndLog(GetLocalizedText(5306, u"Update failed. Retrying..."_s));
    }
    return {};
}

bool CUpdates::MayDownloadInstaller() const
{
    constexpr QStringView Section = u"Check Update";
    constexpr QStringView Key = u"NeverPromptForUpdate";
    if (!m_check.Interactive || Entry()->ExeUpdatePrompt.isEmpty()
        || TextFunctions::SameText(SettingsFile::Read(Section, Key), u"YES"))
        return true;
    // Answers count the buttons from 1 in the order given below, so the enumerators and the
    // buttons must stay in step.
    enum { Ok = 1, Cancel, NotAgain };
    const int answer =
        Questions::Ask({.Text = Entry()->ExeUpdatePrompt,
                        .Title = GetLocalizedText(5303, u"Download and Install New Version"_s),
                        .Picture = Icon::Question,
                        .Buttons = {GetLocalizedText(4893, u"&OK"_s), GetLocalizedText(3220, u"&Cancel"_s),
                                    GetLocalizedText(8721, u"&Do not prompt again"_s)}});
    // Not being asked again includes consent to this download. Later calls find the stored "YES"
    // and return true without a question.
    if (answer == NotAgain)
        SettingsFile::Write(Section, Key, u"YES"_s);
    return answer == Ok || answer == NotAgain;
}

bool CUpdates::IsStopConfirmed()
{
    // The request is taken down as it is read, so one press asks once although downloads call this
    // repeatedly. A confirmed stop is kept in m_stopped for the files still to come; a declined
    // one lets the transfer go on.
    if (std::exchange(m_host.StoppedFromEXEUpload, false))
        m_check.UserCanceled = m_stopped =
            Questions::Confirm(GetLocalizedText(3223, u"Are you sure you want to abort the download?"_s),
                               GetLocalizedText(3224, u"Abort Download Requested"_s), Icon::Question, false);
    return UserCanceled();
}

bool CUpdates::UseInstaller(const QString &path)
{
    // With a user present the installer is run at once. Otherwise it is only set as pending, and
    // MayInstall then refuses further updates.
    if (m_check.Interactive)
        m_check.UpdateError = !Installer::Run(path, m_host);
    else
        Installer::SetPending(path);
    return !UpdateError();
}

bool CUpdates::AskToExit(const QString &question)
{
    if (!m_check.Interactive || question.isEmpty())
        return false;
    enum { Yes = 1, No };
    const int answer =
        Questions::Ask({.Text = question,
                        .Title = GetLocalizedText(5307, u"Exit %1"_s, {{u"%1"_s, AppInfo::ProductName()}}),
                        .Picture = Icon::Question,
                        .Buttons = {GetLocalizedText(8736, u"&Yes"_s), GetLocalizedText(8737, u"&No"_s),
                                    GetLocalizedText(3220, u"&Cancel"_s)}});
    // Cancel, or a box that gives neither Yes nor No, ends the whole update; No merely means that
    // the program keeps running.
    m_check.UserCanceled = answer != Yes && answer != No;
    return answer == Yes;
}

bool CUpdates::DownloadUpdate()
{
    const QString name = m_check.UserName.isEmpty() ? m_check.FileName : m_check.UserName;
    ShowAndLog(GetLocalizedText(5308, u"Downloading %1 update."_s, {{u"%1"_s, name}}) + u".."_s);
    QString installed;
    // RetryCount counts the attempts after the first: with 2, attempts 0, 1 and 2 are made. A stop
    // or a success ends the loop early.
    for (int attempt = 0; installed.isEmpty() && !UserCanceled() && attempt <= Entry()->RetryCount;
         ++attempt) {
        Succeeds([&] {
            const BusyPointer busy(Screen::BusyArrow);
            const UpdateDownload file(m_check.FileName);
            file.Fetch(*Entry(), m_check.UserName, [this] { return IsStopConfirmed(); });
            // The requirements throw when they are not met, so Install is not reached and the
            // attempt counts as failed. The signature is demanded of programs only.
            file.RequireNewerStore(m_check.CurrVersion);
            if (Entry()->IsProgram())
                file.RequireSignature();
            if (!UserCanceled())
                installed = file.Install();
        });
    }
    // Set anew from the outcome of the loop: a stop by the user is not an error.
    m_check.UpdateError = installed.isEmpty() && !UserCanceled();
    if (installed.isEmpty())
        return false;
    // The file is already in place, so a failed start is marked as an error but the result stays
    // true.
    if (Entry()->Execute)
        m_check.UpdateError = !Succeeds([&] { SignedProgram::Start(installed); });
    ShowMessage();
    return true;
}

void CUpdates::ShowMessage()
{
    if (!m_check.Interactive || Entry()->Msg.isEmpty())
        return;
    // The same field holds an address or a text, depending on BrowseMsg.
    if (Entry()->BrowseMsg)
        Browse(Entry()->Msg);
    else
        Questions::Tell(Entry()->Msg, UpdateTitle());
}

void CUpdates::Browse(const QString &address)
{
    // The desktop would open a file too, and with it one that was just downloaded unsigned.
    const bool isPage = address.startsWith("http://"_L1, Qt::CaseInsensitive)
        || address.startsWith("https://"_L1, Qt::CaseInsensitive);
    // An address that is no web page is never passed to the host. The error is only ever set here,
    // so a page that opens does not hide an earlier failure.
    if (!isPage || !m_host.OpenURL(address))
        m_check.UpdateError = true;
}
