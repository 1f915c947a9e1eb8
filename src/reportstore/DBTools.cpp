#include "reportstore/DBTools.h"

#include "platform/CommonProcs.h"
#include "platform/FileLock.h"
#include "platform/SaveFile.h"
#include "reportstore/CommonFunctions.h"
#include "reportstore/DBLoader.h"
#include "reportstore/EDMeta.h"
#include "reportstore/Failures.h"
#include "reportstore/FileFunctions.h"
#include "reportstore/LinkedTables.h"

#include <QFileInfo>
#include <QScopeGuard>

using namespace Qt::StringLiterals;
using Failures::Fail;

namespace {
constexpr double LargestDatabase = 2'000'000'000;
const QString Journal = u"-journal"_s;

QString Location(const QString &store, const ReportKey &report, const QString &what)
{
    const QString control = DBTools::getControlDBFullPath(store);
    if (!QFile::exists(control))
        return {};
    const Database::Rows rows = DBTools::getRecordSet(
        control, u"SELECT %1 FROM GetDBLocation WHERE ProfileGUID = ? AND ReportGUID = ?"_s.arg(what),
        {report.ProfileGuid, report.InternalReportGuid});
    return rows.value(0).value(0).toString();
}

[[noreturn]] void FailLocked(const QString &path)
{
    Fail(ErrorConstants::FileLocked,
         u"%1 (%2) "_s.arg(ErrorConstants::getErrorText(ErrorConstants::FileLocked), path));
}

void RemoveFiles(const QString &database)
{
    QFile::remove(database);
    QFile::remove(database + Journal);
}
} // namespace

namespace DBTools {

QString InStore(const QString &store, const QString &folder, const QString &name)
{
    return CommonFunctions::CleanPath(store + u'/' + folder + u'/' + name);
}

QString getControlDBFullPath(const QString &store)
{
    return InStore(store, {}, u"Glintboards_Master.MDB"_s);
}

QString DataDBPath(const QString &store, const QString &baseName)
{
    return InStore(store, ExportsFolder, baseName + u".MDB"_s);
}

QString getEDDBFullPath(const QString &store)
{
    return InStore(store, ExternalDataFolder, u"Control_ED.MDB"_s);
}

QString getEDDataDBPath(const QString &store, const EDMeta &definition)
{
    const QString file = definition.DBFileBaseName + u'.' + definition.DBFileType;
    CheckPlainName(definition.dbFolderName, ErrorConstants::InvalidDefinitionName);
    CheckPlainName(file, ErrorConstants::InvalidDefinitionName);
    return InStore(store, ExternalDataFolder + u'/' + definition.dbFolderName, file);
}

void CheckPlainName(const QString &name, int errorNumber)
{
    if (name.isEmpty() || name == "."_L1 || name == ".."_L1 || name.contains(u'/') || name.contains(u'\\')
        || name.contains(QChar::Null))
        Fail(errorNumber);
}

Database::Rows getRecordSet(const QString &path, const QString &sql, const QVariantList &values)
{
    Database database(path);
    LinkedTables::Reach(database, sql);
    return database.Query(sql, values);
}

bool CreateAccessDatabase(const QString &path, Error &error, const std::function<void(Database &)> &fill)
{
    if (QFile::exists(path))
        return false;
    FileFunctions::CreateMissingFolders(CommonProcs::GetFolder(path));
    const FileLock lock(FileLock::PathFor(path), Database::LockWait);
    if (!lock.IsHeld())
        FailLocked(path);
    if (QFile::exists(path))
        return false; // another program was building it

    const QString unfinished = path + u".new"_s;
    RemoveFiles(unfinished);
    const auto tidy = qScopeGuard([&] { RemoveFiles(unfinished); });
    {
        Database database(unfinished, Database::Mode::Create);
        Failures::LogDone(error, Error::Completed, u"DataBase created - no errors (%1)"_s.arg(path),
                          u"CreateAccessDatabase (DBTools)"_s);
        database.Transaction([&] { fill(database); });
    }
    // One left by a deleted database of this name would be played back into the new one.
    QFile::remove(path + Journal);
    if (!SaveFile::PutInPlace(unfinished, path))
        Failures::Raise(ErrorNumber::PathFileAccess, u"Cannot create %1."_s.arg(path));
    return true;
}

void DeleteDatabase(const QString &path)
{
    if (Database(path).IsInUse())
        FailLocked(path);
    FileFunctions::deleteFile(path);
    QFile::remove(path + Journal);
}

bool isRoomInDataMDB(const QString &path, const QString &dataFile, int rows)
{
    const auto size = [](const QString &file) { return double(QFileInfo(file).size()); };
    if (size(path) + 4 * size(dataFile) < LargestDatabase)
        return true;
    Database database(path);
    const double stored = database.Value(u"SELECT COUNT(*) FROM LL_Data"_s).toDouble();
    const auto fits = [&] { return size(path) + size(path) / stored * rows < LargestDatabase; };
    if (stored == 0 || fits())
        return true;
    database.Execute(u"VACUUM"_s);
    return fits();
}

QString MungeDataFileName(const QString &profile, const QString &report)
{
    if (profile.isEmpty() || report.isEmpty())
        return {};
    QString first = CommonFunctions::CleanGuid(report);
    QString second = CommonFunctions::CleanGuid(profile);
    if (first.size() + second.size() >= 64) {
        if (first.size() <= 32 || second.size() > 32)
            second.truncate(30);
        if (first.size() > 32)
            first.truncate(30);
    }
    return first + u'_' + second;
}

QString CreateDBDataFileLink(const QString &store, const ReportKey &report, const QString &wantedBaseName,
                             const QString &linkName)
{
    Database control(getControlDBFullPath(store));
    const auto isTaken = [&](const QString &name) {
        return QFile::exists(DataDBPath(store, name))
            || control.Value(u"SELECT 1 FROM GetDBLocation WHERE DataFileBaseName = ?"_s, {name}).toBool();
    };
    QString name;
    control.Transaction([&] {
        const qint64 reportId = DBLoader::getReportID(control, report);
        name =
            control.Value(u"SELECT DataFileBaseName FROM Control_dbDataFile WHERE ReportId = ?"_s, {reportId})
                .toString();
        if (!name.isEmpty() || wantedBaseName.isEmpty())
            return;
        // The names keep ASCII letters and digits only, so those of different reports often meet.
        name = wantedBaseName;
        for (int number = 2; isTaken(name); ++number)
            name = wantedBaseName + u'_' + QString::number(number);
        control.Insert(u"Control_dbDataFile"_s,
                       {{"ReportId", reportId},
                        {"DataFileBaseName", name},
                        {"DBFileType", u"MDB"_s},
                        {"DataTableName", u"LL_Data"_s},
                        {"LinkTableName", linkName}});
    });
    return name;
}

QString getDataDBFileName(const QString &store, const ReportKey &report)
{
    return Location(store, report, u"iif(DBFileType = 'MDB', DataFileBaseName || '.MDB', '')"_s);
}

QString getLinkTableName(const QString &store, const ReportKey &report)
{
    return Location(store, report, u"LinkTableName"_s);
}

void deleteDataMDB(const QString &store, const ReportKey &report, Error &error)
{
    const QString path = InStore(store, ExportsFolder, getDataDBFileName(store, report));
    if (!QFileInfo(path).isFile())
        return;
    DeleteDatabase(path);
    Failures::LogDone(error, Error::Completed, u"DataBase deleted - no errors (%1)"_s.arg(path),
                      u"deleteDataMDB (DBTools)"_s);
}

int getDefIdForDefName(Database &definitions, const QString &name)
{
    return definitions.Value(u"SELECT EdDefinitionId FROM ED_Definitions WHERE DefName = ?"_s, {name})
        .toInt();
}

} // namespace DBTools
