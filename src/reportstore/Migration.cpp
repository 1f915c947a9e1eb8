/*
 * Brings the tables of an existing store up to the present columns, in the control database, the
 * definitions and each report's database. Both steps rest on AddMissingText, whose result tells
 * whether the column was new and so whether the work that depends on it is still to be done.
 */
#include "reportstore/Migration.h"

#include "reportstore/DBTools.h"
#include "reportstore/Schema.h"
#include "reportstore/SchemaTypes.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {
bool AddMissingText(Database &database, const Schema::Table &table, const QString &name)
{
    if (!database.doesTableExist(table.Name) || database.doesColumnExist(table.Name, name))
        return false;
    const Schema::Column column{name, Schema::Text, table[name].Description};
    database.Execute(u"ALTER TABLE %1 ADD COLUMN %2"_s.arg(table.Name, column.Sql()));
    return true;
}

void AddRunTime(Database &database, const QString &ofOldRows)
{
    // Column, fill and new index belong in one transaction. A column left behind without the index
    // would make the next run return early and keep the old key.
    database.Transaction([&] {
        if (!AddMissingText(database, Schema::ExportStats, u"RunTime"_s))
            return;
        database.Execute(u"UPDATE Control_ExportStats SET RunTime = ?"_s, {ofOldRows});
        database.Execute(u"DROP INDEX IF EXISTS Control_ExportStats_PrimaryKey"_s);
        database.Execute(Schema::ExportStats.Index);
    });
}
} // namespace

void Migration::MigrateStep1(const QString &store, Database &control)
{
    if (const QString path = DBTools::getEDDBFullPath(store); QFile::exists(path)) {
        Database definitions(path);
        AddMissingText(definitions, Schema::Definitions, u"DecimalSymbol"_s);
    }
    AddMissingText(control, Schema::Version, u"MinorVersion"_s);
}

void Migration::MigrateStep2(const QString &store, Database &control)
{
    // Without this table the step ends here, and the databases of the reports are not visited
    // either.
    if (!control.doesTableExist(Schema::ExportStats.Name))
        return;
    AddRunTime(control, QString());
    for (const QVariantList &row : control.Query(u"SELECT DataFileBaseName FROM Control_dbDataFile"_s)) {
        const QString path = DBTools::DataDBPath(store, row[0].toString());
        if (!QFile::exists(path))
            continue; // the repair of the links will forget the report
        Database data(path);
        // Each report's database has its own statistics table, so it needs the same change.
        AddRunTime(data, u" "_s);
    }
}
