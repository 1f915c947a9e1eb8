#pragma once

#include "reportstore/DBTools.h"

class Meta;
class Meta_Table;

/// The records that describe a report. The control database has them for all reports, a report's
/// database for its own.
namespace DBLoader {
/// 0 for a report that the database does not know.
qint64 getReportID(Database &database, const ReportKey &report);
/// Enters the profile, the report and its columns; of known ones only the names are renewed.
void LoadBaseMeta(const QString &path, const Meta &meta);
void LoadStats(Database &database, const Meta &meta, const Meta_Table &table);
/// Without its file, each leaves its table as it is.
void LoadHelp(Database &data, const QString &file, int codePage);
void LoadConfig(Database &data, const QString &file);
/// Removes the report from the store: its link, its database, its records, and a profile left empty.
void DeleteReportReferences(const QString &store, const ReportKey &report, Error &error);
} // namespace DBLoader
