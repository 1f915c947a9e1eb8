#pragma once

#include "reportstore/Database.h"

class EDMeta;
class Error;

/// A report as the store knows it.
struct ReportKey {
    QString ProfileGuid;
    QString InternalReportGuid;
};

/// Where a store's folders and databases lie, and what is done to a database as a whole.
namespace DBTools {
inline const QString ExportsFolder = QStringLiteral("LL_Exports");
inline const QString ExternalDataFolder = QStringLiteral("External_Data");
inline const QString ResultsFolder = QStringLiteral("temp/RDE_Results");
inline const QString RequestsFolder = QStringLiteral("temp/RDE_Requests");
inline const QString LoadedFilesFolder = QStringLiteral("temp/ED_RawData_Loaded");

QString InStore(const QString &store, const QString &folder, const QString &name = {});
QString getControlDBFullPath(const QString &store);
QString DataDBPath(const QString &store, const QString &baseName);
QString getEDDBFullPath(const QString &store);
QString getEDDataDBPath(const QString &store, const EDMeta &definition);
/// Fails for a name that would lead out of its folder.
void CheckPlainName(const QString &name, int errorNumber);

/// A query on a connection of its own. It may name the database's linked tables.
Database::Rows getRecordSet(const QString &path, const QString &sql, const QVariantList &values = {});

/// Builds a missing database beside its place, and moves it there when it is whole. False if it was there.
bool CreateAccessDatabase(const QString &path, Error &error, const std::function<void(Database &)> &fill);
void DeleteDatabase(const QString &path);
/// Whether a report's database stays below its limit with so many more rows. It is compacted if need be.
bool isRoomInDataMDB(const QString &path, const QString &dataFile, int rows);

QString MungeDataFileName(const QString &profile, const QString &report);
/// Gives a report without a database a name for it that no other has, and answers the report's name.
QString CreateDBDataFileLink(const QString &store, const ReportKey &report, const QString &wantedBaseName,
                             const QString &linkName);
/// Both are empty for a report that has no database.
QString getDataDBFileName(const QString &store, const ReportKey &report);
QString getLinkTableName(const QString &store, const ReportKey &report);
void deleteDataMDB(const QString &store, const ReportKey &report, Error &error);

/// 0 without such a definition.
int getDefIdForDefName(Database &definitions, const QString &name);
} // namespace DBTools
