#pragma once

#include <QString>

/// The names of a mission and of its files. "Domains" are the text of its domain box.
namespace MissionModule {
QString ProposedTitle(const QString &domains);
/// What a new mission is offered. `missionFile` is its file, or that of its original.
QString ProposedResultsFolder(const QString &domains, int missionId, const QString &missionFile = {});
/// The folder, or one with the mission's number behind its name where another mission has that one.
QString FreeResultsFolder(const QString &folder, int missionId, const QString &missionFile = {});
/// Where the mission lies for a while that fetches top pages for the page critic.
QString CriticMissionPath(const QString &domain);
QString CriticResultsFolder(const QString &domain);

/// The typed folder as a full path. Folders that are still to be made get names which are
/// safe in links and on web servers; those that exist keep theirs. Empty for an empty text.
QString CleanResultsFolder(const QString &typed);
/// The same path in this user's home, where it lies in that of somebody who has none on this computer.
QString InThisHome(const QString &path);
/// A name without a folder lies among the missions, one without a dot ends in ".mis".
QString MissionPath(const QString &name);
/// The mission file's name, or one with a number behind it where another mission has that one.
QString FreeMissionName(const QString &name);
/// An export file without a folder lies in the program folder.
QString ExportPath(const QString &name);
} // namespace MissionModule
