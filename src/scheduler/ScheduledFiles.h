#pragma once

#include <QStringList>

#include <functional>

class CFileList;
class Profile;

/// The files that scheduled events name: missions, and files with lists of missions. Whoever moves
/// or renames them has the events follow.
namespace ScheduledFiles {
/// The paths of the files with lists of missions.
QStringList Lists(const Profile &store);
/// What such a file holds; empty for one that cannot be read.
QString ReadList(const QString &path);

/// For files that have a new place in the list. Throws RunTimeError when the events stay as they are.
void Follow(const CFileList &moved);

/// Where a file is now that was at the path; that path for one which has not moved.
using NewPlace = std::function<QString(const QString &path)>;
NewPlace PlacesIn(const CFileList &moved);
/// Within a change of the events' store.
void Follow(Profile &store, int eventID, const NewPlace &newPlace);
} // namespace ScheduledFiles
