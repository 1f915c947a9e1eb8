#pragma once

#include <QList>
#include <QString>

class Database;
class EDMeta;
class Error;
class Meta;

/// The tables and saved queries of a store's databases. A column's description is a comment in its
/// table's text, where SQLite keeps it.
namespace Schema {
/// What a column's values are converted to.
enum class Kind { Text, Integer, Double, Currency, Boolean, Date };
Kind ReportColumnKind(const QString &dataType);
Kind ExternalColumnKind(const QString &dataType, const QString &dataSubType);

struct Column {
    QString Name;
    QString Type;
    QString Description{};

    QString Sql() const;
};

struct Table {
    QString Name;
    QString Builder; ///< as the status log calls it
    QList<Column> Columns;
    QString Constraint{};
    QString Index{}; ///< a statement of its own

    const Column &operator[](const QString &name) const;
};

struct Query {
    QString Name;
    QString Builder;
    QString Select;
};

/// A table that exists stays as it is; a query is replaced. `path` is for the log.
void Create(Database &database, const QString &path, const Table &table, Error &error);
void Create(Database &database, const QString &path, const Query &query, Error &error);

/// Of the control database. Each report's database has the first four and ProfileReportStats too.
extern const Table Profiles, Reports, ExportStats, ReportColumns, DataFiles, Version, Links;
extern const Query GetDBLocation, ProfileReportStats, ProfileReportList, ReportMeta, ReportColumnMeta;

/// Of a report's database; Data has only the columns that every report has.
extern const Table Data, Help, ReportConfig;
Table DataTableOf(const Meta &meta);

/// Of users' own data: two tables of the definition database, the rest in the control database.
extern const Table Definitions, DefinitionColumns, JoinDefinitions, JoinColumns, JoinKeyPairs;
extern const Query ColumnsInJoinDefinition, JoinedColumnsInUse, JoinedColumnsNotInEDDefs;
Table DataTableOf(const EDMeta &definition);
} // namespace Schema
