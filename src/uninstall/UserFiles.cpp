/*
 * Removes what the programs keep for the user: a folder tree, the entry that starts the scheduler
 * at log-in, and the settings. Removal goes on after a failure and collects a line for each, so
 * one obstacle does not hide the others. Unlink and FileFailure belong together through errno: the
 * message must be made before another system call changes it.
 */
#include "uninstall/UserFiles.h"

#include "core/SchedulerAutostart.h"
#include "platform/RegistryKey.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>
#include <cerrno>

#include <pwd.h>
#include <unistd.h>

using namespace Qt::StringLiterals;

namespace {
const QString CurrentUser = u"HKEY_CURRENT_USER"_s;

const QString LinkTool = u"Tethermark 3"_s;
const QString MetaTagTool = u"Tagwarden 3"_s;
const QString PageCodeTool = u"Cloakwell 3"_s;

struct SharedKeys {
    QStringList OtherUsers;
    QStringList Keys; ///< below the maker's key
};

// The keys of a row are removed only if none of the products named in its OtherUsers is installed.
// The first row names none, so its keys always go.
const SharedKeys MakersKeys[] = {
    {{}, {uR"(Rankora\Opal 3.0)"_s, uR"(Rankora\3.0)"_s}},
    {{LinkTool, MetaTagTool, PageCodeTool}, {u"Connection"_s}},
    {{LinkTool, u"Tether Mark"_s}, {u"Tether Mark"_s}},
    {{LinkTool},
     {uR"(Tether Mark\3.0)"_s, u"Rankora Scheduler"_s, u"Tether Mark 3.0"_s, u"Tethermark 3.0"_s}},
    {{MetaTagTool}, {u"Tagwarden"_s, u"Tagwarden 3.0"_s}},
    {{PageCodeTool}, {u"Cloakwell"_s, u"Cloak Well 3.0"_s}},
};

/// A product's setup leaves an uninstall entry.
bool IsProductInstalled(const QString &entry)
{
    return RegistryKey::GetSubKeys(u"HKEY_LOCAL_MACHINE"_s,
                                   uR"(Software\Microsoft\Windows\CurrentVersion\Uninstall)"_s)
        .contains(entry);
}

bool IsOrHolds(const QString &folder, const QString &other)
{
    // The closing slash makes whole names compare: "/home/al/" does not hold "/home/alan/". A
    // folder that does not exist becomes "/", which holds everything, so MayBeDeleted refuses it.
    const auto closed = [](const QString &path) {
        const QString canonical = QFileInfo(path).canonicalFilePath();
        return canonical.endsWith(u'/') ? canonical : canonical + u'/';
    };
    return closed(other).startsWith(closed(folder));
}
} // namespace

namespace UserFiles {

bool MayBeDeleted(const QString &folder)
{
    // HOME may have been set to something else, and the administrator may delete every account's.
    QStringList homes{QDir::homePath()};
    setpwent();
    while (const passwd *account = getpwent())
        homes += QFile::decodeName(account->pw_dir);
    endpwent();
    return std::ranges::none_of(homes, [&](const QString &home) { return IsOrHolds(folder, home); });
}

QStringList DeleteFolder(const QString &folder)
{
    // A link or a file ends the recursion here; a link to a folder is removed without touching its
    // target.
    if (const QFileInfo self(folder); self.isSymLink() || !self.isDir())
        return Unlink(folder) ? QStringList() : QStringList{FileFailure(folder)};

    QStringList failures;
    const auto everything = QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot;
    for (const QFileInfo &entry : QDir(folder).entryInfoList(everything)) {
        // Hidden files and links are deleted, but a real hidden folder is passed over. Its parent
        // is then not empty, so rmdir fails and each folder above is reported as staying.
        if (!entry.isHidden() || !entry.isDir() || entry.isSymLink())
            failures += DeleteFolder(entry.filePath());
    }
    if (rmdir(QFile::encodeName(folder).constData()) != 0)
        failures.append(u"Failed to remove folder \"%1\" (%2)"_s.arg(folder, qt_error_string(errno)));
    return failures;
}

QStringList RemoveLogInStart(const QString &scheduler)
{
    const QString entry = SchedulerAutostart::EntryPath();
    // An entry that starts another scheduler is left alone and counts as success, as does one that
    // does not exist.
    if (SchedulerAutostart::StartsAnother(scheduler) || Unlink(entry))
        return {};
    return {FileFailure(entry)};
}

QStringList RemoveSettings()
{
    bool removed = RegistryKey::DeleteKeyTree(u"UploadProxyLogon"_s, u"Credentials"_s);
    for (const SharedKeys &shared : MakersKeys) {
        if (std::ranges::any_of(shared.OtherUsers, IsProductInstalled))
            continue;
        // The deletion stands before "&& removed", so that it runs even after an earlier one has
        // failed.
        for (const QString &key : shared.Keys)
            removed = RegistryKey::DeleteKeyTree(CurrentUser, uR"(Software\Brightfold\)"_s + key) && removed;
    }
    return removed ? QStringList() : QStringList{u"Failed to remove the settings."_s};
}

bool Unlink(const QString &path)
{
    return unlink(QFile::encodeName(path).constData()) == 0 || errno == ENOENT;
}

QString FileFailure(const QString &path)
{
    return u"Failed to delete file \"%1\" (%2)"_s.arg(path, qt_error_string(errno));
}
} // namespace UserFiles
