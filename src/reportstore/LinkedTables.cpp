/*
 * Keeps a list of tables in other SQLite files under names of their own, and makes those names
 * readable for a statement. Reach looks for the names in the statement and in the saved views that
 * it mentions, attaches their files and lays temporary views over the tables. Names are cut to 64
 * characters when they are stored, looked up or deleted, while Repoint takes a name as it is
 * stored.
 */
#include "reportstore/LinkedTables.h"

#include "reportstore/Failures.h"

#include <QFileInfo>
#include <QRegularExpression>

using namespace Qt::StringLiterals;

namespace {
constexpr int LongestName = 64;

bool Names(const QString &sql, const QString &name)
{
    // The plain search comes first as the cheaper test. The expression then wants a whole word, so
    // "Sales" is found in "[Sales]" but not in "Sales_2".
    return sql.contains(name, Qt::CaseInsensitive)
        && sql.contains(QRegularExpression(uR"((?<!\w)%1(?!\w))"_s.arg(QRegularExpression::escape(name)),
                                           QRegularExpression::CaseInsensitiveOption));
}
} // namespace

namespace LinkedTables {

QList<Link> All(Database &control)
{
    QList<Link> links;
    for (const QVariantList &row :
         control.Query(u"SELECT Name, File, SourceTable FROM LinkedTables ORDER BY Name"_s))
        links.append({row[0].toString(), row[1].toString(), row[2].toString()});
    return links;
}

bool Exists(Database &control, const QString &name)
{
    return control.Value(u"SELECT 1 FROM LinkedTables WHERE Name = ?"_s, {name.left(LongestName)}).toBool();
}

void CreateLinkTable(Database &control, const QString &controlPath, const Link &link)
{
    const QString name = link.Name.left(LongestName);
    // The file is tested first, so no database is opened for a path that has none.
    if (!QFile::exists(link.File) || !Database(link.File).doesTableExist(link.Table))
        Failures::Fail(ErrorConstants::DatabaseError,
                       u"Error Creating Linked Table - DB=%1; LinkDbPath=%2; NewLinkName=%3"_s.arg(
                           controlPath, link.File, name));
    control.Execute(u"REPLACE INTO LinkedTables VALUES (?, ?, ?)"_s,
                    {name, QFileInfo(link.File).absoluteFilePath(), link.Table});
}

void Repoint(Database &control, const QString &name, const QString &file)
{
    control.Execute(u"UPDATE LinkedTables SET File = ? WHERE Name = ?"_s, {file, name});
}

void DeleteLinkTable(Database &control, const QString &name)
{
    control.Execute(u"DELETE FROM LinkedTables WHERE Name = ?"_s, {name.left(LongestName)});
}

void Reach(Database &database, const QString &sql)
{
    if (!database.doesTableExist(u"LinkedTables"_s))
        return;
    QStringList queries;
    for (const QVariantList &view :
         database.Query(u"SELECT name, sql FROM sqlite_master WHERE type = 'view'"_s)) {
        if (Names(sql, view[0].toString()))
            queries << view[1].toString();
    }
    // With the text of the views included, a link that is named by a view alone is found too.
    const QString statements = sql + u' ' + queries.join(u' ');
    int attached = 0;
    for (const Link &link : All(database)) {
        if (!Names(statements, link.Name))
            continue;
        // Counts the links in use, so the schemas are link1, link2 and so on, without gaps.
        const QString schema = u"link%1"_s.arg(++attached);
        database.Attach(link.File, schema);
        database.Execute(u"CREATE TEMP VIEW %1 AS SELECT * FROM %2.%3"_s.arg(
            Database::Quoted(link.Name), schema, Database::Quoted(link.Table)));
    }
    // Without a link the stored views work as they are. Otherwise they are made again as temporary
    // ones, "CREATE VIEW" turning into "CREATE TEMP VIEW".
    if (attached == 0)
        return;
    // Only a temporary view sees another one.
    for (const QString &query : std::as_const(queries))
        database.Execute(u"CREATE TEMP"_s + query.mid("CREATE"_L1.size()));
}

} // namespace LinkedTables
