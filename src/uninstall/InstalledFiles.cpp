/*
 * Finds an installation by its list of files and removes what the list names. The constructor
 * derives the prefix from the list's place, and the other methods work below that prefix; an empty
 * one means that there is no installation. Removal goes through the entries in stages, each of
 * which must succeed before the next begins, and clears away our own folders as they become empty.
 * Presence is read from the disk at each call, so it changes once the list is gone.
 */
#include "uninstall/InstalledFiles.h"

#include "core/StartedCopies.h"
#include "uninstall/UserFiles.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QProcess>
#include <QStandardPaths>

#include <dlfcn.h>

using namespace Qt::StringLiterals;

namespace {
constexpr auto ListEntry = "lib/rankora/installed-files"_L1;

// Only a whole name of ".." counts: "share/../../etc/x" is refused, "share/a..b" is not.
bool LeadsOut(const QString &entry)
{
    return entry.startsWith(u'/') || entry.split(u'/').contains(".."_L1);
}

/// The entry's folders that only we use, outermost first: "share/rankora-data" and below, never "share".
QStringList OwnFolders(const QString &entry)
{
    const QStringList names = entry.split(u'/');
    QStringList folders;
    // The pattern must match a whole name. "share/rankora-data/help/a.hlp" gives
    // "share/rankora-data" and "share/rankora-data/help"; "bin/rankora3" has no match, so the
    // index is -1 and the result is empty. The last name is the file itself and is never taken for
    // a folder.
    const qsizetype first = names.indexOf(QRegularExpression(u"rankora(-data)?"_s));
    for (qsizetype last = first; last >= 0 && last < names.size() - 1; ++last)
        folders.append(names.first(last + 1).join(u'/'));
    return folders;
}

bool IsOfUninstaller(const QString &entry)
{
    return entry.section(u'/', -1).contains("Uninst"_L1);
}
} // namespace

InstalledFiles::InstalledFiles(const QString &list)
{
    // "/usr/bin/../lib/rankora/installed-files" is cleaned and gives the prefix "/usr". The
    // canonical form lets HasOthers recognise one installation that is reached by two paths.
    if (const QString path = QDir::cleanPath(QFileInfo(list).absoluteFilePath());
        path.endsWith(u'/' + ListEntry) && QFileInfo::exists(path))
        m_prefix = QFileInfo(path.chopped(ListEntry.size())).canonicalFilePath();
}

InstalledFiles InstalledFiles::OfThisLibrary()
{
    Dl_info library{};
    dladdr(reinterpret_cast<void *>(&OfThisLibrary), &library);
    // It lies in lib/, or in a folder of its architecture there.
    const QDir folder = QFileInfo(QFile::decodeName(library.dli_fname)).absoluteDir();
    // From "/usr/lib64" one step up reaches the prefix, from "/usr/lib/x86_64-linux-gnu" two; the
    // entry then adds "lib/" again.
    const bool inLib = QFileInfo(folder.canonicalPath()).fileName().startsWith("lib"_L1);
    return InstalledFiles(folder.filePath((inLib ? "../"_L1 : "../../"_L1) + ListEntry));
}

bool InstalledFiles::IsPresent() const
{
    return !m_prefix.isEmpty() && QFileInfo::exists(InPrefix(ListEntry));
}

bool InstalledFiles::HasOthers() const
{
    QStringList prefixes;
    // Each source is led back to a prefix: "/opt/r/bin" in the search path and
    // "/opt/r/share/applications" in the menu both end at "/opt/r".
    for (const QString &folder : qEnvironmentVariable("PATH").split(u':', Qt::SkipEmptyParts))
        prefixes += folder + u"/.."_s;
    for (const QString &entry :
         QStandardPaths::locateAll(QStandardPaths::ApplicationsLocation, u"rankora.desktop"_s))
        prefixes += QFileInfo(entry).path() + u"/../.."_s;
    for (const QString &folder : StartedCopies::Folders())
        prefixes += folder + u"/.."_s;
    return std::ranges::any_of(prefixes, [this](const QString &prefix) {
        const InstalledFiles other(prefix + u'/' + ListEntry);
        return other.IsPresent() && other.m_prefix != m_prefix;
    });
}

QStringList InstalledFiles::Remove() const
{
    QFile list(InPrefix(ListEntry));
    if (!IsPresent() || !list.open(QIODevice::ReadOnly))
        return {u"There is no readable list of installed files."_s};
    QStringList first;
    QStringList last;
    for (const QString &entry : QFile::decodeName(list.readAll()).split(u'\n', Qt::SkipEmptyParts))
        (IsOfUninstaller(entry) ? last : first).append(entry);

    // A stage tries all its entries, but a failure in it keeps the later stages from starting. A
    // second attempt passes over files already gone, since Unlink counts those as removed.
    for (const QStringList &entries : {first, last, QStringList{ListEntry}}) {
        if (const QStringList failures = RemoveEntries(entries); !failures.isEmpty())
            return failures;
    }
    return {};
}

QStringList InstalledFiles::RemoveEntries(const QStringList &entries) const
{
    QStringList failures;
    for (const QString &entry : entries) {
        if (LeadsOut(entry))
            failures.append(u"\"%1\" does not lie in \"%2\" and was left alone."_s.arg(entry, m_prefix));
        else if (!RemoveEntry(entry))
            failures.append(UserFiles::FileFailure(InPrefix(entry)));
    }
    return failures;
}

bool InstalledFiles::RemoveEntry(const QString &entry) const
{
    const QStringList folders = OwnFolders(entry);
    // What lies behind a link that has taken a folder's place is not ours.
    const auto link = std::ranges::find_if(
        folders, [this](const QString &folder) { return QFileInfo(InPrefix(folder)).isSymLink(); });
    // If a folder is a link, the link goes in place of the entry. Later entries below it then no
    // longer exist, which counts as success.
    if (!UserFiles::Unlink(InPrefix(link == folders.end() ? entry : *link)))
        return false;
    // Innermost first, or the outer folders would never be empty. A folder that still holds
    // something makes rmdir fail, which is expected and ignored.
    for (auto folder = folders.rbegin(); folder != folders.rend(); ++folder)
        QDir().rmdir(InPrefix(*folder)); // once it is empty
    return true;
}

void InstalledFiles::ReregisterSharedComponents() const
{
    const std::pair<QString, QString> tables[] = {{u"update-mime-database"_s, u"share/mime"_s},
                                                  {u"update-desktop-database"_s, u"share/applications"_s}};
    for (const auto &[program, folder] : tables) {
        // A folder that is missing is not writable either, so its table is skipped.
        if (m_prefix.isEmpty() || !QFileInfo(InPrefix(folder)).isWritable())
            continue;
        QProcess update;
        update.start(program, {InPrefix(folder)});
        update.waitForFinished(-1);
    }
}
