#include "platform/FolderNames.h"

#include "platform/CommonModule.h"

#include <QFile>

#include <dirent.h>
#include <sys/inotify.h>
#include <unistd.h>

#include <memory>

using CommonModule::UpperCaseText;

namespace {
QByteArray SystemPath(const QString &folder)
{
    return folder.isEmpty() ? QByteArray(".") : QFile::encodeName(folder);
}
} // namespace

FolderNames &FolderNames::OfThisThread()
{
    thread_local FolderNames names;
    return names;
}

FolderNames::~FolderNames()
{
    Forget();
}

void FolderNames::ForEach(const QString &folder, const std::function<bool(const QString &)> &each)
{
    const std::unique_ptr<DIR, int (*)(DIR *)> entries(opendir(SystemPath(folder).constData()), &closedir);
    while (const dirent *entry = entries ? readdir(entries.get()) : nullptr) {
        const QByteArrayView name(entry->d_name);
        if (name != "." && name != ".." && !each(QFile::decodeName(entry->d_name)))
            return;
    }
}

QString FolderNames::Spelling(const QString &folder, const QString &name)
{
    constexpr qsizetype mostFolders = 32;
    if (m_folders.size() > mostFolders)
        Forget();
    if (m_changes < 0)
        m_changes = inotify_init1(IN_NONBLOCK | IN_CLOEXEC);
    // A folder that is watched already keeps its number, whatever its path is by now.
    const int watch = inotify_add_watch(m_changes, SystemPath(folder).constData(),
                                        IN_ONLYDIR | IN_CREATE | IN_DELETE | IN_MOVED_FROM | IN_MOVED_TO);
    ReadChanges();

    const QString key = UpperCaseText(name);
    const auto known = m_folders.constFind(watch);
    if (known != m_folders.cend())
        return known->value(key);
    Names names;
    ForEach(folder, [&names](const QString &entry) {
        names.insert(UpperCaseText(entry), entry);
        return true;
    });
    if (watch >= 0) // else the system watches no more folders, or there is none
        m_folders.insert(watch, names);
    return names.value(key);
}

void FolderNames::ReadChanges()
{
    alignas(inotify_event) char buffer[16 * 1024];
    for (ssize_t size = 0; (size = read(m_changes, buffer, sizeof buffer)) > 0;) {
        for (const char *next = buffer; next < buffer + size;) {
            const auto *const change = reinterpret_cast<const inotify_event *>(next);
            next += sizeof(inotify_event) + change->len;
            if (change->mask & IN_Q_OVERFLOW)
                m_folders.clear();
            else if (change->mask & IN_IGNORED)
                m_folders.remove(change->wd);
            const auto folder = m_folders.find(change->wd);
            if (folder == m_folders.end() || change->len == 0)
                continue;
            const QString name = QFile::decodeName(change->name);
            const QString key = UpperCaseText(name);
            folder->remove(key, name);
            if (change->mask & (IN_CREATE | IN_MOVED_TO))
                folder->insert(key, name);
        }
    }
}

void FolderNames::Forget()
{
    m_folders.clear();
    if (m_changes >= 0)
        close(m_changes);
    m_changes = -1;
}
