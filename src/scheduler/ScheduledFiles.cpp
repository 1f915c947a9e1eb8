#include "scheduler/ScheduledFiles.h"

#include "core/Containers.h"
#include "platform/CommonProcs.h"
#include "platform/RunTimeError.h"
#include "platform/SameFile.h"
#include "platform/TextFunctions.h"
#include "scheduler/EventCommandLine.h"
#include "scheduler/EventStore.h"

#include <QFile>
#include <QRegularExpression>

using namespace Qt::StringLiterals;
using namespace CommonProcs;

namespace {
const QString Start = u"START"_s;

QString ListFile(const QString &item, const QString &folder)
{
    return EventCommandLine::ListFile(u"START("_s + item + u')', folder);
}

/// Where the main program seeks what an item of a list names.
QString PathOf(const QString &item, const QString &folder)
{
    if (const QString list = ListFile(item, folder); !list.isEmpty())
        return list;
    const QString mission = EventCommandLine::MissionsOfList(item, folder).value(0);
    return mission.isEmpty() || item.contains(u'.') ? mission : mission + u".mis"_s;
}

/// Replaces each item of a list, and keeps what parts them.
QString WithItems(const QString &list, const std::function<QString(const QString &item)> &change)
{
    static const QRegularExpression items(u"[^,\r\n]+"_s);
    QString changed;
    qsizetype copied = 0;
    for (const QRegularExpressionMatch &item : items.globalMatch(list)) {
        changed += QStringView(list).sliced(copied, item.capturedStart() - copied);
        changed += change(item.captured());
        copied = item.capturedEnd();
    }
    return changed + list.sliced(copied);
}

QStringList ListsOf(const EventEntry &event)
{
    QStringList lists;
    for (const QString &item :
         EventCommandLine::Arguments(event.CommandLine, Start).value_or(QString()).split(u','))
        lists += ListFile(item, event.MissionPath);
    lists.removeAll(QString());
    return lists;
}

/// Missions mostly move together: then their folder changes, and their names stay short.
QString NewFolder(const EventEntry &event, const ScheduledFiles::NewPlace &newPlace)
{
    QStringList folders;
    for (const QString &mission : event.Missions) {
        if (EventCommandLine::IsInFolder(mission, event.MissionPath))
            folders += GetFolder(newPlace(mission));
    }
    folders.removeDuplicates();
    const bool haveMoved =
        folders.size() == 1 && folders.first() != StripTrailingBackslash(event.MissionPath);
    return haveMoved ? folders.first() : event.MissionPath;
}

void RewriteList(const QString &path, const std::function<QString(const QString &list)> &change)
{
    const QString list = ScheduledFiles::ReadList(path);
    const QString changed = change(list);
    if (changed == list)
        return;
    if (const QString cause = ReplaceFile(RealPath(path), changed.toUtf8()); !cause.isEmpty())
        throw RunTimeError(ErrorNumber::DeviceError, u"ScheduledFiles"_s,
                           u"Cannot write %1: %2"_s.arg(path, cause));
}

/// Whether the path leads, or led, to the file, by whatever spelling.
bool Names(const QString &path, const CFileItem &file)
{
    const bool sameName = GetFileName(path) == file.Name
        || (TextFunctions::SameText(GetFileName(path), file.Name) && !QFile::exists(path));
    return sameName && (GetFolder(path) == file.Path || IsSameFile(GetFolder(path), file.Path));
}
} // namespace

QStringList ScheduledFiles::Lists(const Profile &store)
{
    QStringList lists;
    for (const EventEntry &event : EventStore::Events(store))
        lists += ListsOf(event);
    return lists;
}

QString ScheduledFiles::ReadList(const QString &path)
{
    QFile file(NormalizePath(path));
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

void ScheduledFiles::Follow(const CFileList &moved)
{
    EventStore::Change([newPlace = PlacesIn(moved)](Profile &store) {
        for (const EventEntry &event : EventStore::Events(store))
            Follow(store, event.ID, newPlace);
    });
}

ScheduledFiles::NewPlace ScheduledFiles::PlacesIn(const CFileList &moved)
{
    return [moved](const QString &path) {
        for (const CFileList::ItemPointer &file : moved) {
            if (Names(path, *file))
                return PathJoin(file->NewPath, file->NewName);
        }
        return path;
    };
}

void ScheduledFiles::Follow(Profile &store, int eventID, const NewPlace &newPlace)
{
    const EventEntry event = EventStore::ReadEvent(store, eventID);
    const QString folder = NewFolder(event, newPlace);
    const auto follow = [&](const QString &list) {
        return WithItems(list, [&](const QString &item) {
            const QString path = newPlace(PathOf(item, event.MissionPath));
            return PathOf(item, folder) == path ? item : EventCommandLine::ListOfMissions({path}, folder);
        });
    };
    for (const QString &list : ListsOf(event))
        RewriteList(newPlace(list), follow);

    const QString section = EventStore::Section(eventID);
    const QString start = EventCommandLine::Arguments(event.CommandLine, Start).value_or(QString());
    const std::pair<QString, QString> values[] = {
        {u"CommandLine"_s, EventCommandLine::WithArguments(event.CommandLine, Start, follow(start))},
        {u"MissionList"_s, follow(store.Get(section, u"MissionList"_s))},
        {u"MissionPath"_s, folder == event.MissionPath ? store.Get(section, u"MissionPath"_s) : folder},
    };
    bool changed = false;
    for (const auto &[key, value] : values) {
        if (value == store.Get(section, key))
            continue;
        store.Set(section, key, value);
        changed = true;
    }
    if (changed && event.Damage.isEmpty())
        EventStore::Describe(store, eventID);
}
