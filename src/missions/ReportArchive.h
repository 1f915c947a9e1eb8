#pragma once

#include <QString>

/// Keeps the reports of the run before, under names with its date, before a new run
/// rewrites them.
namespace MissionModule {
/// With `searchPages` the saved result pages too. False when the folder does not exist.
bool ARCHIVEPREVIOUSMISSION(const QString &folder, int missionIndex, bool searchPages);
/// Copies one report to its archive name; links in the copy lead to the other copies.
void ARCHIVEFILE(const QString &folder, const QString &reportType, const QString &fileName, bool searchPages,
                 double runDate);
/// Gives archives of earlier versions the dated form of their names.
void CheckArchiveDates(const QString &folder);
} // namespace MissionModule
