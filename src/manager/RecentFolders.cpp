#include "manager/RecentFolders.h"

#include "core/GlobalModule.h"
#include "platform/SettingsFile.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
constexpr QStringView Section = u"Mission Manager";
constexpr QStringView AllLetters = u"ABCDEFGHIJKLMNOPQRSTUVWXYZ0123";

/// When all are taken, that of the folder unused longest.
QChar FreeLetter(const QString &taken)
{
    const auto free = std::ranges::find_if(AllLetters, [&](QChar letter) { return !taken.contains(letter); });
    return free == AllLetters.end() ? taken.back() : *free;
}
} // namespace

RecentFolders::RecentFolders(const QString &key, const QString &first)
    : m_key(key)
    , m_first(first)
{
    BeginIfEmpty();
}

QStringList RecentFolders::Folders() const
{
    QStringList folders;
    for (const QChar letter : Letters())
        folders.append(FolderOf(letter));
    return folders;
}

void RecentFolders::Add(const QString &folder)
{
    QString letters = Letters();
    const auto known = std::find_if(letters.cbegin(), letters.cend(), [&](QChar letter) {
        return CommonProcs::NormalizePath(FolderOf(letter)) == folder;
    });
    const QChar letter = known == letters.cend() ? FreeLetter(letters) : *known;
    SettingsFile::Write(Section, QString(m_key + letter), folder);
    SetLetters(letter + letters.remove(letter));
}

void RecentFolders::Remove(const QString &folder)
{
    for (const QChar letter : Letters()) {
        if (FolderOf(letter) != folder)
            continue;
        SetLetters(Letters().remove(letter));
        CommonProcs::WriteProfileString(AppInfo::SettingsFile(), Section.toString(), QString(m_key + letter),
                                        {});
    }
    BeginIfEmpty();
}

QString RecentFolders::Letters() const
{
    return SettingsFile::Read(Section, QString(m_key + u"MRUList"_s));
}

void RecentFolders::SetLetters(const QString &letters)
{
    SettingsFile::Write(Section, QString(m_key + u"MRUList"_s), letters);
}

QString RecentFolders::FolderOf(QChar letter) const
{
    return SettingsFile::Read(Section, QString(m_key + letter));
}

void RecentFolders::BeginIfEmpty()
{
    using namespace GlobalModule;
    const QString missions = UseLastFolder ? LastFolder : DefaultMissionFolder;
    if (Letters().isEmpty())
        Add(CommonProcs::NormalizePath(m_first.isEmpty() ? missions : m_first));
}
