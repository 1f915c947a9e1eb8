#include "platform/CommonProcs.h"

#include "platform/BesideEvents.h"
#include "platform/CommonModule.h"
#include "platform/FolderNames.h"
#include "platform/SaveFile.h"
#include "platform/TextFunctions.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QUrl>

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <memory>

using namespace Qt::StringLiterals;

namespace {

/// With "/" as separator. File managers copy "file:///home/me/Reports", and shells know "~/Reports".
QString Slashes(QString path)
{
    path.replace(u'\\', u'/');
    if (path.startsWith("~/"_L1))
        return path.replace(0, 1, QDir::homePath());
    return path.startsWith("file:///"_L1) ? QUrl(path.trimmed()).toLocalFile() : path;
}

enum class Entries { All, Files };

/// A folder usually tells what its entries are, which saves asking for each.
bool IsFile(const dirent &entry, const QString &folder)
{
    if (entry.d_type == DT_LNK || entry.d_type == DT_UNKNOWN)
        return QFileInfo(CommonProcs::PathJoin(folder, QFile::decodeName(entry.d_name))).isFile();
    return entry.d_type == DT_REG;
}

/// The names in a folder that fit, as the disk spells them: it can hold far more than are wanted.
template <class Fits> QStringList EntryNames(const QString &folder, Entries wanted, const Fits &fits)
{
    const QByteArray path = folder.isEmpty() ? QByteArray(".") : QFile::encodeName(folder);
    const std::unique_ptr<DIR, int (*)(DIR *)> entries(opendir(path.constData()), &closedir);
    QStringList names;
    while (const dirent *entry = entries ? readdir(entries.get()) : nullptr) {
        const QString name = QFile::decodeName(entry->d_name);
        if (fits(name) && name != "."_L1 && name != ".."_L1
            && (wanted == Entries::All || IsFile(*entry, folder)))
            names.append(name);
    }
    return names;
}

/// The folder's entries that match, in name order.
QStringList MatchingEntries(const QString &folder, const QString &pattern, Entries wanted = Entries::All)
{
    std::vector<std::pair<QString, QString>> names; // in capitals, by which they are sorted, and as they are
    const auto matches = [&](const QString &name) { return CommonProcs::MatchesPattern(name, pattern); };
    for (const QString &name : EntryNames(folder, wanted, matches))
        names.emplace_back(CommonModule::UpperCaseText(name), name);
    std::ranges::sort(names);
    QStringList sorted;
    std::ranges::transform(names, std::back_inserter(sorted), &std::pair<QString, QString>::second);
    return sorted;
}

} // namespace

namespace CommonProcs {

bool FileExists(const QString &path)
{
    return !GetFileName(path).isEmpty() && QFileInfo(NormalizePath(path)).isFile();
}

bool FolderExists(const QString &path)
{
    return !path.isEmpty() && QFileInfo(NormalizePath(path)).isDir();
}

QString FindFile(const QString &pattern, FindState &state, FindRecord *found)
{
    if (!pattern.isEmpty()) {
        state.Folder = NormalizePath(GetFolder(pattern));
        state.Rest = MatchingEntries(state.Folder, GetFileName(pattern));
    }
    if (state.Rest.isEmpty())
        return {};
    const QString name = state.Rest.takeFirst();
    if (found) {
        const QFileInfo info(PathJoin(state.Folder, name));
        *found = {info.isDir(), !info.isWritable(), info.lastModified(), info.size()};
    }
    return name;
}

QStringList FileNames(const QString &folder, const QString &pattern)
{
    return MatchingEntries(NormalizePath(folder), pattern, Entries::Files);
}

QStringList FileNamesBesideEvents(const QString &folder, const QString &pattern)
{
    return BesideEvents([&] { return FileNames(folder, pattern); });
}

void AddFilesToCollection(QStringList &list, const QString &folder, const QString &pattern)
{
    const QString place = NormalizePath(folder);
    for (const QString &name : FileNames(place, pattern))
        list.append(PathJoin(place, name));
}

QString GetFileName(const QString &path)
{
    const QString slashed = Slashes(path);
    return slashed.mid(slashed.lastIndexOf(u'/') + 1);
}

QString GetFolder(const QString &path)
{
    const QString slashed = Slashes(path);
    const qsizetype last = slashed.lastIndexOf(u'/');
    return last < 0 ? QString() : StripTrailingBackslash(slashed.left(last + 1));
}

QString GetFileExtension(const QString &path)
{
    const QString name = GetFileName(path);
    const qsizetype dot = name.lastIndexOf(u'.');
    return dot < 0 ? QString() : name.mid(dot + 1);
}

QString RemoveExtension(const QString &path)
{
    const QString slashed = Slashes(path);
    const qsizetype dot = slashed.lastIndexOf(u'.');
    return dot > slashed.lastIndexOf(u'/') ? slashed.left(dot) : slashed;
}

QString StripTrailingBackslash(const QString &path)
{
    QString stripped = Slashes(path);
    while (stripped.size() > 1 && stripped.endsWith(u'/'))
        stripped.chop(1);
    return stripped;
}

QString PathJoin(const QString &folder, const QString &name)
{
    if (folder.isEmpty())
        return Slashes(name);
    QString joined = StripTrailingBackslash(folder);
    if (!joined.endsWith(u'/'))
        joined += u'/';
    const QString last = Slashes(name);
    qsizetype start = 0;
    while (start < last.size() && last[start] == u'/')
        ++start;
    return joined + last.mid(start);
}

QString NormalizePath(const QString &path)
{
    const QString spelled = StripTrailingBackslash(path);
    if (spelled.isEmpty() || QFileInfo::exists(spelled))
        return spelled;
    // A folder on the way may be spelled otherwise too.
    const QString name = GetFileName(spelled);
    const QString folder = NormalizePath(GetFolder(spelled));
    if (!FolderNames::MayHold(folder, name))
        return PathJoin(folder, name);
    const QStringList spellings = EntryNames(
        folder, Entries::All, [&](const QString &entry) { return TextFunctions::SameText(entry, name); });
    return PathJoin(folder, spellings.value(0, name));
}

bool IsAbsolutePath(const QString &path)
{
    const QString slashed = Slashes(path);
    return slashed.startsWith(u'/')
        || (slashed.size() > 2 && slashed[0].isLetter() && slashed[1] == u':' && slashed[2] == u'/');
}

bool IsValidFileName(const QString &path)
{
    const QString slashed = Slashes(path);
    if (slashed.isEmpty() || slashed.endsWith(u'/'))
        return false;
    const bool hasDrive = slashed.size() > 1 && slashed[0].isLetter() && slashed[1] == u':';
    const QStringView rest = QStringView(slashed).mid(hasDrive ? 2 : 0);
    return !rest.isEmpty() && std::none_of(rest.begin(), rest.end(), [](QChar character) {
        return character.unicode() < 32 || QStringView(u"*?\"<>|:").contains(character);
    });
}

bool MatchesPattern(const QString &name, const QString &pattern)
{
    if (pattern == u"*.*"_s)
        return true;
    qsizetype at = 0;
    qsizetype next = 0;
    qsizetype star = -1; // the last "*" and how far it reaches
    qsizetype reach = 0;
    while (at < name.size()) {
        if (next < pattern.size() && pattern[next] == u'*') {
            star = next++;
            reach = at;
        } else if (next < pattern.size()
                   && (pattern[next] == u'?'
                       || CommonModule::UpperCaseCharacter(pattern[next])
                           == CommonModule::UpperCaseCharacter(name[at]))) {
            ++next;
            ++at;
        } else if (star >= 0) {
            next = star + 1;
            at = ++reach;
        } else {
            return false;
        }
    }
    while (next < pattern.size() && pattern[next] == u'*')
        ++next;
    return next == pattern.size();
}

bool CreateFolderPath(const QString &path, bool namesFile)
{
    const QString folder = NormalizePath(namesFile ? GetFolder(path) : path);
    return folder.isEmpty() ? namesFile : QDir().mkpath(folder);
}

QString ReplaceFile(const QString &path, const QByteArray &bytes)
{
    SaveFile file(NormalizePath(path));
    // A buffer that is written only in part gives "Unknown error" in place of the cause.
    const bool replaced = file.open(QIODevice::WriteOnly | QIODevice::Unbuffered)
        && file.write(bytes) == bytes.size() && file.commit();
    return replaced ? QString() : file.errorString();
}

QString GetTempFileName(const QString &folder, const QString &extension)
{
    if (!folder.isEmpty() && !CreateFolderPath(folder))
        return {};
    const QString ending = extension.isEmpty() || extension.startsWith(u'.') ? extension : u'.' + extension;
    for (;;) {
        const QString number = ToHexPadded(QRandomGenerator::global()->generate(), 8);
        const QString path = PathJoin(NormalizePath(folder), u"rk"_s + number + ending);
        if (!QFileInfo::exists(path))
            return path;
    }
}

void SetFileTimes(const QString &path, double /*created*/, double changed, double accessed)
{
    const auto time = [](double days) {
        const qint64 ms = days == 0 ? 0 : Dates::ToDateTime(days).toMSecsSinceEpoch();
        return timespec{.tv_sec = ms / 1000, .tv_nsec = days == 0 ? UTIME_OMIT : (ms % 1000) * 1000000};
    };
    const timespec times[]{time(accessed), time(changed)};
    utimensat(AT_FDCWD, QFile::encodeName(NormalizePath(path)).constData(), times, 0);
}

void ProcessMessages()
{
    QCoreApplication::processEvents();
}

} // namespace CommonProcs
