/*
 * Decides by version numbers whether a caller, an export or a store can be served. PassStoreGate
 * checks the caller first, then the store's major version, and migrates the store if its minor
 * version is empty or the previous one. The migration ends by writing the current versions, so the
 * next pass finds nothing to do.
 */
#include "reportstore/ModuleDbSharedFunctions.h"

#include "reportstore/DBTools.h"
#include "reportstore/Failures.h"
#include "reportstore/Migration.h"

#include <QDate>
#include <QFile>

using namespace Qt::StringLiterals;
using Failures::Fail;

namespace {
const QString MajorVersion = u"7.1"_s;
const QString MinorVersion = u"7.1b"_s;
const QString PreviousMinorVersion = u"7.1a"_s;
const QString BuildNumber = u"15093"_s;

bool IsAmong(const QString &version, const QStringList &versions)
{
    // Blanks around the version and its case do not matter: " 7.1B " matches "7.1b". Callers put
    // an empty string in the list to let a version that is not told pass.
    return versions.contains(version.trimmed(), Qt::CaseInsensitive);
}

QString UnreadableSchema(const QString &whose, const QString &version)
{
    return u"The %1 schema version detected=[%2] is not supported for reading or updating. The latest schema "
           "version supported by this software is [%3]."_s.arg(whose, version, MajorVersion);
}

/// Empty where the store is too old to tell it.
QString StoredVersion(Database &control, const QString &column)
{
    const QString table = u"Control_Version"_s;
    if (!control.doesTableExist(table))
        Fail(ErrorConstants::VersionUnreadable, u"Excel error 1, no such table: "_s + table);
    if (!control.doesColumnExist(table, column))
        return {};
    // Of several rows, the one with the highest rowid that has a value comes first.
    return control
        .Value(u"SELECT trim(%1) FROM %2 WHERE %1 NOT NULL ORDER BY rowid DESC"_s.arg(column, table))
        .toString();
}

void MigrateDataStore(const QString &store, Database &control, const QString &storedMinorVersion)
{
    // Step 1 has to come first because it adds the MinorVersion column that the version record
    // fills. That record is written last, so a migration that is cut short leaves the old minor
    // version and is run again at the next gate.
    if (storedMinorVersion.isEmpty())
        Migration::MigrateStep1(store, control);
    Migration::MigrateStep2(store, control);
    ModuleDbSharedFunctions::UpdateDataStoreVersionRecord(control);
}
} // namespace

namespace ModuleDbSharedFunctions {

void checkCallersSoftwareVersionSupported(const QString &version)
{
    if (!IsAmong(version, {PreviousMinorVersion, MinorVersion, QString()}))
        Fail(ErrorConstants::UnsupportedVersion,
             u"The application software version detected=[%1] is not supported by this version of "
             "lldbmanager.dll. The latest application version supported by this software is [%2]."_s.arg(
                 version, MinorVersion));
}

void checkRdeSchemaVersionReadable(const QString &version)
{
    if (!IsAmong(version, {MajorVersion, QString()}))
        Fail(ErrorConstants::ExporterVersion, UnreadableSchema(u"Report Exporter"_s, version));
}

void PassStoreGate(const QString &callerVersion, const QString &store)
{
    checkCallersSoftwareVersionSupported(callerVersion);
    const QString path = DBTools::getControlDBFullPath(store);
    // A store that does not exist yet has no version to check.
    if (!QFile::exists(path))
        return;
    Database control(path);
    const QString major = StoredVersion(control, u"Version"_s);
    if (!IsAmong(major, {MajorVersion, u"V7.1"_s, QString()}))
        Fail(ErrorConstants::UnsupportedVersion, UnreadableSchema(u"data store"_s, major));
    const QString minor = StoredVersion(control, u"MinorVersion"_s);
    // From "7.1a" only step 2 is run; with no minor version, both are.
    if (minor.isEmpty() || minor == PreviousMinorVersion)
        Failures::Describe(u"Error Migrating DataStore : "_s,
                           [&] { MigrateDataStore(store, control, minor); });
}

void UpdateDataStoreVersionRecord(Database &control)
{
    // The update has no condition, so it sets all rows of the table alike. Both statements take
    // the same column list, and the values below must keep its order.
    const bool hasRow = control.Value(u"SELECT 1 FROM Control_Version"_s).toBool();
    const QString statement = hasRow ? u"UPDATE Control_Version SET %1 = (?, ?, ?, ?)"_s
                                     : u"INSERT INTO Control_Version %1 VALUES (?, ?, ?, ?)"_s;
    control.Execute(statement.arg(u"(Version, MinorVersion, BuildNumber, TimeStamp)"_s),
                    {MajorVersion, MinorVersion, BuildNumber, QDate::currentDate().toString(Qt::ISODate)});
}

} // namespace ModuleDbSharedFunctions
