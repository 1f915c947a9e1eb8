#include "manager/FileSystemWatcher.h"

#include "platform/ConnectHandler.h"

using namespace std::chrono_literals;

namespace {
/// The system tells nothing of a file that is written in place, of a folder that comes back, or of
/// what another computer does on a shared drive.
constexpr auto WithoutNews = 3s;
/// A save is several changes in a row.
constexpr auto AfterNews = 150ms;
} // namespace

FileSystemWatcher::FileSystemWatcher()
{
    ConnectHandler(&m_nextLook, &QTimer::timeout, this, &FileSystemWatcher::Check);
    connect(&m_system, &QFileSystemWatcher::directoryChanged, this, [this] {
        if (m_nextLook.remainingTimeAsDuration() > AfterNews)
            m_nextLook.start(AfterNews);
    });
}

void FileSystemWatcher::Watch(const QString &folder, const QStringList &patterns)
{
    if (const QStringList watched = m_system.directories(); !watched.isEmpty())
        m_system.removePaths(watched);
    m_patterns = patterns;
    m_listing = List(folder);
}

void FileSystemWatcher::Check()
{
    const FolderListing before = std::exchange(m_listing, List(m_listing.Folder));
    if (m_listing != before)
        emit Changed();
}

FolderListing FileSystemWatcher::List(const QString &folder)
{
    const FolderListing listing = FolderListing::Of(folder, m_patterns);
    if (listing.Problem.isEmpty() && m_system.directories().isEmpty())
        m_system.addPath(folder);
    m_nextLook.start(WithoutNews);
    return listing;
}
