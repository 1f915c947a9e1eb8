/*
 * Leads the user through the removal of the installation that this library belongs to, and offers
 * C entry points for it. Uninstall checks that nothing blocks it, asks, runs the uninstaller as a
 * process of its own and then looks at the disk for the result. Only after that does it turn to
 * what the user has: the program folder, the start at log-in and the settings. Those that a second
 * installation needs stay. Messages pass through the presenter, which an entry point must set
 * before anything is told.
 */
#include "uninstall/KVUninst.h"

#include "platform/AppInfo.h"
#include "platform/Questions.h"
#include "uninstall/InstalledFiles.h"
#include "uninstall/ProcessScan.h"
#include "uninstall/Terminal.h"
#include "uninstall/UserFiles.h"

#include <QDir>
#include <QProcess>

#include <cstdlib>

using namespace Qt::StringLiterals;

namespace {
const QString Caption = u"Rankora Uninstall"_s;

// Answers whether there was nothing to tell, so that callers can return its result as their own
// success.
bool TellFailures(const QStringList &failures)
{
    if (!failures.isEmpty())
        Questions::Tell(failures.join(u'\n'), Caption, Questions::Icon::Error);
    return failures.isEmpty();
}

/// The tools and serving programs hold nothing up.
bool IsBlocked()
{
    // FindOurProcess may wait for some seconds. Codes above the main program's do not block here,
    // even if such a process is still running.
    const int code = FindOurProcess();
    if (code != ProcessScan::Scheduler && code != ProcessScan::MainProgram)
        return false;
    return !TellFailures({u"An instance of the \"%1\" application is currently running.\n\nYou must stop all "
                          u"instances of that "
                          "application before restarting the Rankora Uninstall."_s.arg(
                              code == ProcessScan::Scheduler ? u"Rankora 3.0 Scheduler"_s : u"Rankora"_s)});
}

void RunUninstaller(const QString &commandLine)
{
    // Only the program and the first argument are passed on. The channels are forwarded so that
    // the uninstaller's output reaches the user's terminal.
    const QStringList items = QProcess::splitCommand(commandLine);
    QProcess uninstaller;
    uninstaller.setProcessChannelMode(QProcess::ForwardedChannels);
    uninstaller.setInputChannelMode(QProcess::ForwardedInputChannel);
    uninstaller.start(items.value(0), items.mid(1, 1));
    // Waits without limit, because Uninstall judges the outcome by the disk as soon as this
    // returns.
    uninstaller.waitForFinished(-1);
}

/// False when the user wanted the folder gone and some of it is left.
bool OfferToDeleteProgramFolder(bool isShared)
{
    const QString folder = AppInfo::ProgramFolder();
    // Removes the folder only if it is empty, so nothing needs to be asked.
    if (QDir().rmdir(folder))
        return true; // it was empty
    const QString question =
        u"Do you wish to also DELETE all mission files, data files, HTML and all other files found under the "
        "\"%1\" folder and its subfolders?\n\nWARNING: Every file found under folder \"%1\" and its "
        "subfolders "
        "will be deleted including any other versions of Rankora you may have there.  Be sure you do not "
        "have "
        "ANY files in this folder that you do not wish to lose."_s.arg(folder);
    // The question comes last, after all that rules deletion out. Without a user at the terminal,
    // or with a second installation, the folder stays, and that is no failure.
    if (!isShared && Terminal::HasUser() && UserFiles::MayBeDeleted(folder)
        && Questions::Confirm(question, Caption, Questions::Icon::Warning, false))
        return TellFailures(UserFiles::DeleteFolder(folder));
    Questions::Tell(u"Your missions and their history stay in \"%1\"."_s.arg(folder), Caption);
    return true;
}

bool Uninstall(const QString &commandLine)
{
    const InstalledFiles installation = InstalledFiles::OfThisLibrary();
    if (!installation.IsPresent())
        return TellFailures({u"This copy of Rankora was not installed, so there is nothing to remove."_s});
    const QString question = u"Remove Rankora from \"%1\"?"_s.arg(installation.Prefix());
    // A blocked uninstall ends before the question. Without a user at the terminal the removal
    // goes ahead unasked.
    if (IsBlocked() || (Terminal::HasUser() && !Questions::Confirm(question, Caption)))
        return false;

    RunUninstaller(commandLine);
    // What counts is what the uninstaller has left, not what it says.
    if (installation.IsPresent())
        return TellFailures({u"Rankora could not be removed from \"%1\"."_s.arg(installation.Prefix())});
    Questions::Tell(u"Rankora was removed from \"%1\"."_s.arg(installation.Prefix()), Caption);
    // Asked after the removal, when this installation's own list is gone; the answer decides about
    // both the folder and the settings.
    const bool isShared = installation.HasOthers();
    const bool folderIsSettled = OfferToDeleteProgramFolder(isShared);
    QStringList failures = UserFiles::RemoveLogInStart(installation.Prefix() + u"/bin/RkSched3"_s);
    if (!isShared)
        failures += UserFiles::RemoveSettings();
    // The failures are told first, so that they appear even if the folder has already made the
    // result false.
    return TellFailures(failures) && folderIsSettled;
}
} // namespace

void EntryPoint(void *, void *, const char *commandLine, int)
{
    Questions::SetPresenter(Terminal::Show);
    std::exit(Uninstall(QString::fromLocal8Bit(commandLine)) ? EXIT_SUCCESS : EXIT_FAILURE);
}

int FindOurProcess()
{
    // In a build folder the prefix is empty; then only programs with a file open in the program
    // folder are found.
    return ProcessScan::WaitForPrograms(InstalledFiles::OfThisLibrary().Prefix(), AppInfo::ProgramFolder());
}

int LaunchProgram(const char *path)
{
    QProcess::startDetached(QFile::decodeName(path), {});
    return 0;
}

int RemoveInstalledFiles(const char *list)
{
    Questions::SetPresenter(Terminal::Show);
    const InstalledFiles installation(QFile::decodeName(list));
    const bool removed = TellFailures(installation.Remove());
    // Done after a failed removal as well, since some of the files may already be gone.
    installation.ReregisterSharedComponents();
    return removed ? EXIT_SUCCESS : EXIT_FAILURE;
}
