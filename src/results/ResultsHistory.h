#pragma once

#include "results/CReportsResults.h"

struct MissionDataType;
struct ReportRunFiles;

/// A mission's history files: the last run, the run with which today's are compared, and
/// the last run of every day.
namespace ResultsHistory {

/// Makes current files of those in the older form that have no successor yet.
void UpgradeDataFiles(const ReportRunFiles &files);
/// Copies a file of fixed-length records into the current form, if it has any. False, and
/// no new file, when that cannot be done.
bool UpgradeDataFile(const QString &oldFile, const QString &newFile);

/// On the first run of a day the last run becomes the previous day's.
void RotateDays(MissionDataType &mission, const ReportRunFiles &files);

/// The results of the last run, if that was on the day of the present one.
CReportsResults EarlierRunOfTheDay(const MissionDataType &mission, const ReportRunFiles &files);

/// Replaces the last run, and this day's records in the history. A file that cannot be
/// written whole stays as it was. The answer tells the user of that, and of a damaged history.
QStringList Save(const MissionDataType &mission, const ReportRunFiles &files, const CReportsResults &results);
} // namespace ResultsHistory
