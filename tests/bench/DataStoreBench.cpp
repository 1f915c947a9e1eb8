#include "bench/Bench.h"
#include "core/CDataStore.h"

#include <QFile>
#include <QTemporaryDir>

#include <array>
#include <sqlite3.h>

using namespace Qt::StringLiterals;

namespace {
constexpr int RecordCount = 100000;
constexpr int FieldCount = 5;
using Row = std::array<QString, 1 + FieldCount>;

std::vector<Row> MakeRows()
{
    std::vector<Row> rows;
    for (int i = 0; i < RecordCount; ++i)
        rows.push_back({u"www.example.com/shop/page%1.htm"_s.arg(i, 6, 10, QLatin1Char('0')),
                        u"2026-12-%1"_s.arg(i % 28 + 1), u"Submitted"_s, QString::number(i * 7),
                        u"keyword %1, another one"_s.arg(i % 1000),
                        u"http://www.example.com/result?page=%1"_s.arg(i)});
    return rows;
}

void Check(int result)
{
    if (result != SQLITE_OK && result != SQLITE_DONE)
        qFatal("SQLite: %s", sqlite3_errstr(result));
}

void WriteTable(const QString &path, const std::vector<Row> &rows)
{
    QFile::remove(path);
    sqlite3 *database = nullptr;
    sqlite3_stmt *insert = nullptr;
    Check(sqlite3_open(QFile::encodeName(path).constData(), &database));
    Check(sqlite3_exec(database, "CREATE TABLE r(n TEXT, a TEXT, b TEXT, c TEXT, d TEXT, e TEXT); BEGIN",
                       nullptr, nullptr, nullptr));
    Check(sqlite3_prepare_v2(database, "INSERT INTO r VALUES(?,?,?,?,?,?)", -1, &insert, nullptr));
    for (const Row &row : rows) {
        for (int i = 0; i < int(row.size()); ++i)
            Check(sqlite3_bind_text16(insert, i + 1, row[i].utf16(), int(row[i].size() * 2), SQLITE_STATIC));
        Check(sqlite3_step(insert));
        Check(sqlite3_reset(insert));
    }
    Check(sqlite3_finalize(insert));
    Check(sqlite3_exec(database, "COMMIT", nullptr, nullptr, nullptr));
    Check(sqlite3_close(database));
}

std::vector<Row> ReadTable(const QString &path)
{
    std::vector<Row> rows;
    sqlite3 *database = nullptr;
    sqlite3_stmt *select = nullptr;
    Check(sqlite3_open(QFile::encodeName(path).constData(), &database));
    Check(sqlite3_prepare_v2(database, "SELECT * FROM r", -1, &select, nullptr));
    while (sqlite3_step(select) == SQLITE_ROW) {
        Row &row = rows.emplace_back();
        for (int i = 0; i < int(row.size()); ++i)
            row[i] = QString::fromUtf8(reinterpret_cast<const char *>(sqlite3_column_text(select, i)),
                                       sqlite3_column_bytes(select, i));
    }
    Check(sqlite3_finalize(select));
    Check(sqlite3_close(database));
    return rows;
}
} // namespace

int main()
{
    const QTemporaryDir folder;
    const QString table = folder.filePath(u"rows.sqlite"_s);
    const std::vector<Row> rows = MakeRows();

    CDataStore store;
    store.SetFileName(folder.filePath(u"rows.dat"_s));
    store.Load(true);
    const QString names[FieldCount] = {u"Date"_s, u"Status"_s, u"Position"_s, u"Keywords"_s, u"Address"_s};
    for (const Row &row : rows) {
        store.AddRecord(row[0]);
        for (int i = 0; i < FieldCount; ++i)
            store.SetRecordValue(names[i], row[i + 1]);
    }

    Bench::Compare(
        "Save a store of 100,000 records", [&] { store.Save(); }, [&] { WriteTable(table, rows); });
    const auto load = [&store](bool readAll) {
        CDataStore loaded;
        loaded.SetFileName(store.FileName());
        if (!loaded.Load(true))
            qFatal("The store was not loaded.");
        qsizetype length = 0;
        for (loaded.FirstRecord(); readAll && !loaded.BadRecord(); loaded.NextRecord())
            for (loaded.FirstField(); !loaded.BadField(); loaded.NextField())
                length += loaded.FieldValue().size();
        if (loaded.RecordCount() != RecordCount || (readAll && length == 0))
            qFatal("Records are missing.");
    };
    const auto readTable = [&] {
        if (ReadTable(table).size() != rows.size())
            qFatal("The table was not read.");
    };
    Bench::Compare(
        "Load a store of 100,000 records", [&] { load(false); }, readTable);
    Bench::Compare(
        "Load it and read every value", [&] { load(true); }, readTable);
}
