#pragma once

#include "results/CReportsResults.h"

struct MissionDataType;
struct ReportRunFiles;

/// A mission's history files: the last day, what was known before it, and what every day has
/// measured.
namespace ResultsHistory {

/// Makes current files of those in the older form that have no successor yet.
void UpgradeDataFiles(const ReportRunFiles &files);
/// Copies a file of fixed-length records into the current form, if it has any. False, and
/// no new file, when that cannot be done.
bool UpgradeDataFile(const QString &oldFile, const QString &newFile);

/// Stamps a run that begins; the mission is to be saved then.
void BeginRun(MissionDataType &mission, double now);

/// On the first run of a day, what the last day has measured joins what was known before it.
void RotateDays(MissionDataType &mission, const ReportRunFiles &files);

/// Each search's last measurements before this day.
CReportsResults DaysBefore(const MissionDataType &mission, const ReportRunFiles &files);
/// What the runs of the last day with any have measured; that may be this one.
CReportsResults LastDay(const MissionDataType &mission, const ReportRunFiles &files);

/// Replaces this day's results in the last run's file and in the history. A file that cannot be
/// written whole stays as it was. The answer tells the user of that, and of a damaged history.
QStringList Save(const MissionDataType &mission, const ReportRunFiles &files, const CReportsResults &results);
} // namespace ResultsHistory
