#include "reportstore/Database.h"

#include "reportstore/Failures.h"

#include <QFileInfo>
#include <QScopeGuard>
#include <QScopedValueRollback>

#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace {
bool IsLockConflict(int code)
{
    return code == SQLITE_BUSY || code == SQLITE_LOCKED;
}

/// Whole, so that SQLite takes no name for one of its special ones.
QString FullPath(const QString &path)
{
    return QFileInfo(path).absoluteFilePath();
}

QVariant FieldOf(sqlite3_stmt *statement, int column)
{
    switch (sqlite3_column_type(statement, column)) {
    case SQLITE_NULL:
        return {};
    case SQLITE_INTEGER:
        return sqlite3_column_int64(statement, column);
    case SQLITE_FLOAT:
        return sqlite3_column_double(statement, column);
    default:
        const auto *text = reinterpret_cast<const char *>(sqlite3_column_text(statement, column));
        return QString::fromUtf8(text, sqlite3_column_bytes(statement, column));
    }
}

QString InsertText(const QString &table, const QStringList &columns)
{
    return u"INSERT INTO %1 (%2) VALUES (%3)"_s.arg(table, Database::Quoted(columns),
                                                    QStringList(columns.size(), u"?"_s).join(u','));
}
} // namespace

Database::Database(const QString &path, Mode mode)
    : m_path(FullPath(path))
    , m_handle(nullptr, &sqlite3_close)
{
    const int flags =
        SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | (mode == Mode::Create ? SQLITE_OPEN_CREATE : 0);
    sqlite3 *handle = nullptr;
    const int code = sqlite3_open_v2(m_path.toUtf8().constData(), &handle, flags, nullptr);
    m_handle.reset(handle);
    Check(code);
    sqlite3_busy_timeout(handle, LockWait);
    // Otherwise the quoted name of a missing column would read as a text.
    sqlite3_db_config(handle, SQLITE_DBCONFIG_DQS_DML, 0, nullptr);
}

void Database::Attach(const QString &path, const QString &schema)
{
    const QScopedValueRollback concerned(m_path, FullPath(path));
    Execute(u"ATTACH ? AS "_s + Quoted(schema), {m_path});
}

Database::Rows Database::Query(const QString &sql, const QVariantList &values)
{
    Statement statement(*this, sql);
    for (int i = 0; i < values.size(); ++i)
        statement.Bind(i + 1, values.at(i));
    return statement.Run();
}

QVariant Database::Value(const QString &sql, const QVariantList &values)
{
    return Query(sql, values).value(0).value(0);
}

qint64 Database::Insert(const QString &table, const QList<std::pair<const char *, QVariant>> &fields)
{
    QStringList columns;
    QVariantList values;
    for (const auto &[column, value] : fields) {
        columns << QString::fromLatin1(column);
        values << value;
    }
    Execute(InsertText(table, columns), values);
    return sqlite3_last_insert_rowid(m_handle.get());
}

void Database::Transaction(const std::function<void()> &work)
{
    // With a weaker lock, every row beyond the cache would wait anew for a reader to leave.
    Execute(u"BEGIN EXCLUSIVE"_s);
    auto rollBack =
        qScopeGuard([this] { sqlite3_exec(m_handle.get(), "ROLLBACK", nullptr, nullptr, nullptr); });
    work();
    Execute(u"COMMIT"_s);
    rollBack.dismiss();
}

bool Database::doesTableExist(const QString &table)
{
    return Value(u"SELECT 1 FROM pragma_table_info(?)"_s, {table}).toBool();
}

bool Database::doesColumnExist(const QString &table, const QString &column)
{
    return Value(u"SELECT 1 FROM pragma_table_info(?) WHERE name = ? COLLATE NOCASE"_s, {table, column})
        .toBool();
}

bool Database::IsInUse()
{
    sqlite3_busy_timeout(m_handle.get(), 0);
    const int code = sqlite3_exec(m_handle.get(), "BEGIN EXCLUSIVE; ROLLBACK", nullptr, nullptr, nullptr);
    sqlite3_busy_timeout(m_handle.get(), LockWait);
    return IsLockConflict(code);
}

QString Database::Quoted(QString name)
{
    return u'"' + name.replace(u'"', u"\"\""_s) + u'"';
}

QString Database::Quoted(const QStringList &names)
{
    QStringList quoted;
    for (const QString &name : names)
        quoted << Quoted(name);
    return quoted.join(u", "_s);
}

void Database::Check(int code) const
{
    if (code == SQLITE_OK || code == SQLITE_DONE)
        return;
    const QString description = u"DataBase Error: %1(%2) [%3] "_s.arg(
        QString::fromUtf8(sqlite3_errmsg(m_handle.get())), QString::number(code), m_path);
    if (IsLockConflict(code))
        Failures::Fail(ErrorConstants::DatabaseLocked, description + u' ');
    Failures::Fail(ErrorConstants::DatabaseError, description);
}

Database::Statement::Statement(Database &database, const QString &sql)
    : m_database(database)
    , m_handle(nullptr, &sqlite3_finalize)
{
    sqlite3_stmt *handle = nullptr;
    database.Check(
        sqlite3_prepare_v2(database.m_handle.get(), sql.toUtf8().constData(), -1, &handle, nullptr));
    m_handle.reset(handle);
}

Database::Statement::Statement(Database &database, const QString &table, const QStringList &columns)
    : Statement(database, InsertText(table, columns))
{
}

void Database::Statement::Bind(int parameter, const QVariant &value)
{
    sqlite3_stmt *handle = m_handle.get();
    switch (value.typeId()) {
    case QMetaType::UnknownType:
        return m_database.Check(sqlite3_bind_null(handle, parameter));
    case QMetaType::Double:
        return m_database.Check(sqlite3_bind_double(handle, parameter, value.toDouble()));
    case QMetaType::QString: {
        const QByteArray text = value.toString().toUtf8();
        return m_database.Check(
            sqlite3_bind_text(handle, parameter, text.constData(), int(text.size()), SQLITE_TRANSIENT));
    }
    default:
        return m_database.Check(sqlite3_bind_int64(handle, parameter, value.toLongLong()));
    }
}

void Database::Statement::BindField(int parameter, std::string_view text)
{
    m_database.Check(sqlite3_bind_text(m_handle.get(), parameter, text.empty() ? nullptr : text.data(),
                                       int(text.size()), SQLITE_STATIC));
}

Database::Rows Database::Statement::Run()
{
    const auto reset = qScopeGuard([this] { sqlite3_reset(m_handle.get()); });
    Rows rows;
    int code = SQLITE_OK;
    while ((code = sqlite3_step(m_handle.get())) == SQLITE_ROW) {
        QVariantList &row = rows.emplace_back();
        for (int column = 0; column < sqlite3_column_count(m_handle.get()); ++column)
            row << FieldOf(m_handle.get(), column);
    }
    m_database.Check(code);
    return rows;
}
