#pragma once

#include <QString>

/// The names that a mission gets from its domains, as they stand in the domain box.
namespace MissionModule {
QString FirstDomain(const QString &domains);
QString ProposedTitle(const QString &domains);
QString ProposedResultsFolder(const QString &domains, int missionId);

/// The typed folder as a full path. Folders that are still to be made get names which are
/// safe in links and on web servers; those that exist keep theirs. Empty for an empty text.
QString CleanResultsFolder(const QString &typed);
/// A name without a folder lies among the missions, one without a dot ends in ".mis".
QString MissionPath(const QString &name);
} // namespace MissionModule
