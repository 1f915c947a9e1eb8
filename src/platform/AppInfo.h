#pragma once

#include <QStringList>

/// Names and places of the suite's files.
namespace AppInfo {
QString ProductName();
/// The suite's writable home: RANKORA_HOME, else a folder among the user's data.
QString ProgramFolder();
/// The full path of a file there.
QString InProgramFolder(const QString &name);
inline QString UserDataFolder()
{
    return ProgramFolder();
}
inline QString SharedFolder()
{
    return ProgramFolder();
}
/// The read-only data that ships with the programs.
QString ShippedDataFolder();
/// Copies shipped files that the program folder lacks, and newer stores, but no modules.
/// It lies in core/, which knows both kinds of stores.
void InstallShippedData(const QString &shippedFolder = ShippedDataFolder());
/// One of the suite's programs, by name, beside the running one.
QString ProgramPath(const QString &name);
/// Starts it for the same program folder, even where RANKORA_HOME is not set.
QStringList StartCommand(const QString &name, const QStringList &arguments = {});

QString SettingsFile();
QString SchedulerFile();
QString SchedulerIniName();
QString MainProgramFile();
QString HostExeName();
QString LinkToolFolder();
QString LinkToolFileName();
QString EngineStoreFileName();
QString CustomEngineFileName();
QString SubmitterFileName();
QString ProgramStoreFileName();
QString UserStoreFile();
QString SchedulerLinkName();

/// The program's version: major, minor, revision.
int Major();
int Minor();
int Revision();
} // namespace AppInfo
