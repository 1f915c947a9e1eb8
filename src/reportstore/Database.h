#pragma once

#include <QList>
#include <QVariant>

#include <functional>
#include <memory>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

/// One connection to an SQLite file. Values are bound, never written into a statement. Whatever
/// goes wrong fails with DatabaseError, or with DatabaseLocked when another program kept its lock.
///
/// Never open a database as a plain file while it is connected: closing that drops our locks.
class Database {
public:
    using Rows = QList<QVariantList>;
    enum class Mode { Existing, Create };

    explicit Database(const QString &path, Mode mode = Mode::Existing);
    /// Makes another file's tables known as `schema`.table, to be read. SQLite could not lead a killed
    /// transaction over two files back once they have been moved.
    void Attach(const QString &path, const QString &schema);

    /// All rows at once: a half-read query would block every writer.
    Rows Query(const QString &sql, const QVariantList &values = {});
    /// The first field of the first row; null without one.
    QVariant Value(const QString &sql, const QVariantList &values = {});
    void Execute(const QString &sql, const QVariantList &values = {}) { Query(sql, values); }
    /// Answers the new row's number. The table is written as in a statement.
    qint64 Insert(const QString &table, const QList<std::pair<const char *, QVariant>> &fields);
    /// All of the work reaches the files, or none of it.
    void Transaction(const std::function<void()> &work);

    bool doesTableExist(const QString &table);
    bool doesColumnExist(const QString &table, const QString &column);
    /// Whether another program is reading or writing at this moment.
    bool IsInUse();

    /// A table's or column's name as it stands in a statement.
    static QString Quoted(QString name);
    static QString Quoted(const QStringList &names);
    /// How long a lock is waited for, in milliseconds.
    static inline int LockWait = 100'000;

    /// A statement that runs for many rows. Parameters count from 1 and keep their values.
    class Statement {
    public:
        Statement(Database &database, const QString &sql);
        /// Inserts a row with a parameter for each of the columns.
        Statement(Database &database, const QString &table, const QStringList &columns);

        void Bind(int parameter, const QVariant &value);
        /// UTF-8 that stays as it is until Run has ended; null when it is empty.
        void BindField(int parameter, std::string_view text);
        Rows Run();

    private:
        Database &m_database;
        std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt *)> m_handle;
    };

private:
    void Check(int code) const;

    QString m_path; ///< of the file that a failure concerns
    std::unique_ptr<sqlite3, int (*)(sqlite3 *)> m_handle;
};
