/*
 * Takes a snapshot of one folder: its visible subfolders, the files that match a pattern, or a
 * text that says why it could not be read. Of does the reading, and the result is a plain value
 * that can be compared with an earlier one, which is why the entries are sorted and each file
 * carries a stamp.
 */
#include "manager/FolderListing.h"

#include "platform/CommonProcs.h"

#include <QFile>

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <memory>

using namespace Qt::StringLiterals;

namespace {
QString ProblemText(int error)
{
    if (error == ENOENT || error == ENOTDIR)
        return FolderListing::MissingFolderText();
    return u"The directory cannot be read: "_s + qt_error_string(error);
}

FolderListing::File Described(const QString &name, const struct stat &status)
{
    // The time of the status also moves when a file is put back with its old date, or made readable.
    const auto text = [](timespec time) {
        // Whole nanoseconds in one number: 5 s and 7 ns become 5000000007.
        return QString::number(time.tv_sec * 1'000'000'000 + time.tv_nsec);
    };
    return {name, status.st_size, status.st_mtim.tv_sec,
            text(status.st_mtim) + u' ' + text(status.st_ctim) + u' ' + QString::number(status.st_size)};
}
} // namespace

double FolderListing::File::LastWrite() const
{
    return Dates::FromDateTime(QDateTime::fromSecsSinceEpoch(Written));
}

FolderListing FolderListing::Of(const QString &folder, const QStringList &patterns)
{
    FolderListing listing;
    listing.Folder = folder;
    // Opened through itself, so that a folder is refused whose names can be read, but not its files.
    const QByteArray path = folder.isEmpty() ? QByteArray() : QFile::encodeName(folder) + "/.";
    const std::unique_ptr<DIR, int (*)(DIR *)> entries(opendir(path.constData()), &closedir);
    if (!entries) {
        // errno has to be read right after opendir, before another call can overwrite it. An empty
        // folder name fails here too, as a missing directory.
        listing.Problem = ProblemText(errno);
        return listing;
    }
    while (const dirent *entry = readdir(entries.get())) {
        const QString name = QFile::decodeName(entry->d_name);
        const bool wanted = std::ranges::any_of(
            patterns, [&name](const QString &pattern) { return CommonProcs::MatchesPattern(name, pattern); });
        struct stat status;
        // An unwanted regular file is skipped without the cost of fstatat. Links and entries of
        // unknown type still need it; with flags of 0 it follows links, so a link to a folder is
        // listed as a folder. A dangling link fails and is left out.
        if ((!wanted && entry->d_type == DT_REG)
            || fstatat(dirfd(entries.get()), entry->d_name, &status, 0) != 0)
            continue;
        if (S_ISDIR(status.st_mode) && !name.startsWith(u'.'))
            listing.Folders.append(name);
        else if (S_ISREG(status.st_mode) && wanted)
            listing.Files.append(Described(name, status));
    }
    // readdir promises no order, and two listings of an unchanged folder must compare equal.
    std::ranges::sort(listing.Files, {}, &File::Name);
    listing.Folders.sort(Qt::CaseInsensitive);
    return listing;
}

QString FolderListing::MissingFolderText()
{
    return u"The directory you have entered does not exist."_s;
}

QString FolderListing::PathOf(const QString &name) const
{
    return Folder.endsWith(u'/') ? Folder + name : Folder + u'/' + name;
}
