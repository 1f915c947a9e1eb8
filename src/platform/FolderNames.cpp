#include "platform/FolderNames.h"

#include "platform/BesideEvents.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

#include <QFile>
#include <QHash>
#include <QMutex>

#include <dirent.h>
#include <sys/inotify.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <memory>

namespace {
constexpr qint64 Large = 1 << 16; ///< bytes that the folder itself takes: some thousand names

/// The same for all spellings of a name.
size_t Key(const char *name)
{
    QByteArray capitals(name);
    if (std::ranges::all_of(capitals, [](char c) { return c > 0; }))
        std::ranges::transform(capitals, capitals.begin(),
                               [](char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; });
    else
        capitals = CommonModule::UpperCaseText(QFile::decodeName(capitals)).toUtf8();
    return qHash(capitals);
}

/// How often each key occurs in a folder. The system tells what comes and goes.
class FollowedFolder {
public:
    FollowedFolder(const QByteArray &path, const struct stat &info)
        : m_device(info.st_dev)
        , m_number(info.st_ino)
        , m_changes(inotify_init1(IN_NONBLOCK | IN_CLOEXEC))
    {
        constexpr auto wanted =
            IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO | IN_DELETE_SELF | IN_MOVE_SELF | IN_ONLYDIR;
        if (m_changes < 0 || inotify_add_watch(m_changes, path.constData(), wanted) < 0)
            return;
        const std::unique_ptr<DIR, int (*)(DIR *)> entries(opendir(path.constData()), &closedir);
        while (const dirent *entry = entries ? readdir(entries.get()) : nullptr)
            ++m_counts[Key(entry->d_name)];
        // What went meanwhile may not have been counted.
        m_isKnown = entries && CatchUp(0);
    }
    ~FollowedFolder()
    {
        if (m_changes >= 0)
            close(m_changes);
    }
    Q_DISABLE_COPY_MOVE(FollowedFolder)

    bool Is(const struct stat &info) const { return info.st_dev == m_device && info.st_ino == m_number; }
    bool IsKnown() { return m_isKnown = m_isKnown && CatchUp(-1); }
    bool Holds(const QString &name) const { return m_counts.value(Key(QFile::encodeName(name))) > 0; }

private:
    /// False when the folder has gone, or so much has happened that the system forgot some of it.
    bool CatchUp(int forEachGone)
    {
        alignas(inotify_event) char events[1 << 14];
        for (ssize_t size; (size = read(m_changes, events, sizeof events)) > 0;) {
            for (const char *at = events; at < events + size;) {
                const auto *event = reinterpret_cast<const inotify_event *>(at);
                if (event->len == 0)
                    return false;
                const bool hasCome = (event->mask & (IN_CREATE | IN_MOVED_TO)) != 0;
                m_counts[Key(event->name)] += hasCome ? 1 : forEachGone;
                at += sizeof(inotify_event) + event->len;
            }
        }
        return true;
    }

    dev_t m_device;
    ino_t m_number;
    int m_changes;
    QHash<size_t, int> m_counts;
    bool m_isKnown = false;
};
} // namespace

bool FolderNames::MayHold(const QString &folder, const QString &name)
{
    const QByteArray path = QFile::encodeName(folder);
    struct stat info { };
    if (stat(path.constData(), &info) != 0 || info.st_size < Large)
        return true;

    static QMutex mutex;
    static std::unique_ptr<FollowedFolder> latest; // a run fills one folder
    const QMutexLocker locker(&mutex);
    if (!latest || !latest->Is(info) || !latest->IsKnown())
        latest = std::make_unique<FollowedFolder>(path, info);
    return !latest->IsKnown() || latest->Holds(name);
}

void FolderNames::GetToKnow(const QString &folder)
{
    BesideEvents([&] { return MayHold(CommonProcs::NormalizePath(folder), {}); });
}
