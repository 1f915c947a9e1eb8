/*
 * Builds the SQL of tables and views and runs it. The DataTableOf functions turn the metadata of a
 * report or of an external definition into a Table: the named data type becomes a Kind, and the
 * Kind an SQL type. Create then writes the table out, leaving one that exists as it is, whereas a
 * view is dropped and built anew each time.
 */
#include "reportstore/Schema.h"

#include "reportstore/Database.h"
#include "reportstore/EDMeta.h"
#include "reportstore/Failures.h"
#include "reportstore/LLAppTimer.h"
#include "reportstore/Meta.h"
#include "reportstore/SchemaTypes.h"

#include <QHash>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace Schema {
namespace {
// Double and Currency are both stored as REAL; only the Kind tells them apart.
QString TypeOf(Kind kind)
{
    static const QHash<Kind, QString> types = {{Kind::Text, Text},        {Kind::Integer, Integer},
                                               {Kind::Double, u"REAL"_s}, {Kind::Currency, u"REAL"_s},
                                               {Kind::Boolean, Boolean},  {Kind::Date, Date}};
    return types.value(kind);
}
} // namespace

Kind ReportColumnKind(const QString &dataType)
{
    // Names not listed here become Text, for instance "DateString", which Meta_Column puts in
    // place of its date types.
    static const QHash<QString, Kind> kinds = {
        {u"NUMBER"_s, Kind::Double}, {u"BOOLEAN"_s, Kind::Boolean}, {u"TIMEINTERVAL"_s, Kind::Date}};
    return kinds.value(dataType.toUpper(), Kind::Text);
}

Kind ExternalColumnKind(const QString &dataType, const QString &dataSubType)
{
    static const QHash<QString, Kind> numbers = {
        {u"CURRENCY"_s, Kind::Currency}, {u"DECIMAL"_s, Kind::Double}, {u"PERCENT"_s, Kind::Double}};
    const Kind kind = dataType.toUpper() == "DATETIME"_L1 ? Kind::Date : ReportColumnKind(dataType);
    // A number is an Integer unless its subtype says otherwise: "Number" with "Percent" gives
    // Double, with an empty subtype Integer. "DateTime" is a Date only here; ReportColumnKind
    // would make it Text.
    return kind == Kind::Double ? numbers.value(dataSubType.toUpper(), Kind::Integer) : kind;
}

QString Column::Sql() const
{
    const QString column = Database::Quoted(Name) + u' ' + Type;
    // Descriptions come from exports and from users: none may end its comment.
    const QString comment = QString(Description).remove(QChar::Null).replace(u"*/"_s, u"* /"_s);
    return comment.isEmpty() ? column : column + u" /* "_s + comment + u" */"_s;
}

const Column &Table::operator[](const QString &name) const
{
    // The name must be that of a column in the table, since the search result is dereferenced as
    // it is.
    return *std::ranges::find(Columns, name, &Column::Name);
}

void Create(Database &database, const QString &path, const Table &table, Error &error)
{
    if (database.doesTableExist(table.Name))
        return;
    QStringList lines;
    for (const Column &column : table.Columns)
        lines << column.Sql();
    // SQL wants table constraints behind the columns.
    if (!table.Constraint.isEmpty())
        lines << table.Constraint;
    // The first word of the builder labels the timing, such as "CreateEDDataTable".
    LLAppTimer().Time(table.Builder.section(u' ', 0, 0), u"Table Created"_s, [&] {
        // Both texts go in with a single arg call, which does not look for placeholders in what it
        // inserts, so a description with "%2" in it stays whole.
        database.Execute(
            u"CREATE TABLE %1 (\n    %2\n)"_s.arg(Database::Quoted(table.Name), lines.join(u",\n    "_s)));
        if (!table.Index.isEmpty())
            database.Execute(table.Index);
    });
    Failures::LogDone(error, Error::Detail, u"Create Table: %1 in %2"_s.arg(table.Name, path), table.Builder);
}

void Create(Database &database, const QString &path, const Query &query, Error &error)
{
    database.Execute(u"DROP VIEW IF EXISTS "_s + query.Name);
    database.Execute(u"CREATE VIEW %1 AS %2"_s.arg(query.Name, query.Select));
    Failures::LogDone(error, Error::Detail, u"Create Query: %1 in %2"_s.arg(query.Name, path), query.Builder);
}

Table DataTableOf(const Meta &meta)
{
    // A copy, so that the shared Data keeps only its fixed columns; those of the report come after
    // them.
    Table table = Data;
    for (const Meta_Column *column : meta.Columns())
        table.Columns.append(
            {column->DBFieldName, TypeOf(ReportColumnKind(column->DataType)), column->LocalizedName});
    return table;
}

Table DataTableOf(const EDMeta &definition)
{
    Table table{definition.DBTableName, u"CreateEDDataTable (DBBuilder_EDDataObjects)"_s, {}};
    QStringList keys;
    for (const EDMeta_Column *column : definition.Columns()) {
        if (column->DBFieldName.isEmpty())
            Failures::Fail(ErrorConstants::ColumnWithoutName);
        const Kind kind = ExternalColumnKind(column->DataType, column->DataSubType);
        // Key columns are marked NOT NULL themselves, because SQLite otherwise accepts nulls in
        // most primary keys.
        const bool filled = kind == Kind::Boolean || column->Required || column->isPartOfPrimaryKey;
        table.Columns.append(
            {column->DBFieldName, TypeOf(kind) + (filled ? NotNull : QString()), column->FieldDescription});
        if (column->isPartOfPrimaryKey)
            keys << column->DBFieldName;
    }
    // Several key columns form one composite key, in the order of the definition.
    if (!keys.isEmpty())
        table.Constraint = u"PRIMARY KEY (%1)"_s.arg(Database::Quoted(keys));
    return table;
}

} // namespace Schema
