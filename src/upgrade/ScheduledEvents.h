#pragma once

#include <QStringList>

class CFileList;
struct EarlierInstallation;

/// The scheduler's settings file, as far as it names missions.
namespace ScheduledEvents {
/// The sections of the events that may be there.
QStringList Sections(const QString &settings);
/// The entries of START that name a file with a list of missions.
QStringList ListFilesOf(const QString &commandLine);
/// The path of such an entry, as the program that is started finds it.
QString PathOfListFile(const QString &entry, const QString &commandLine);

/// Takes over the earlier installation's events, and makes them run this program and the
/// missions in their new places.
void UpgradeScheduler(const EarlierInstallation &earlier, const CFileList &migrated);
} // namespace ScheduledEvents
