/*
 * Loads delimited files into the table of a user's definition. Each file goes row by row into an
 * empty temporary table, and from there with one INSERT into the target, so an unreadable row is
 * met before that file touches the target. The update type decides which stored rows give way: all
 * of them once at the start, or those whose key comes in again. Field names, bound parameters and
 * column definitions share the order set up in the constructor.
 */
#include "reportstore/ExternalLoad.h"

#include "platform/TextFunctions.h"
#include "reportstore/EDMeta.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"
#include "reportstore/TextTable.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Qt::StringLiterals;
using namespace ErrorConstants;
using Failures::Fail;
using Schema::Kind;

namespace {
// Lies in SQLite's temp schema. The target is addressed through main, so a table of the same name
// cannot be mistaken for this one.
const QString Incoming = u"temp.TempDataTable"_s;

QChar CharacterOf(const QString &code)
{
    const int number = FieldValues::ToInteger(code);
    // The code is a number written as text, so "59" gives a semicolon. The upper limit is what one
    // QChar can hold.
    if (number < 1 || number > 0xFFFF || number == '\n' || number == '\r')
        Fail(WrongDelimiter);
    return QChar(number);
}

QVariant NumberOf(Kind kind, std::optional<double> number)
{
    // The comparison uses the absolute value, so -2147483648 is refused too. The empty result
    // makes ReadRows fail the row.
    if (!number || (kind == Kind::Integer && std::abs(*number) > std::numeric_limits<int>::max()))
        return {};
    if (kind == Kind::Integer)
        return TextFunctions::ToInt32(*number);
    // Currency keeps four decimals: 2.34567 becomes 23456.7, is rounded to 23457 and ends as
    // 2.3457.
    return kind == Kind::Currency ? std::nearbyint(*number * 10'000) / 10'000 : *number;
}

bool IsBlank(std::string_view text)
{
    return text.find_first_not_of(' ') == text.npos;
}

[[noreturn]] void FailAt(const QString &file, int row, const QString &reason)
{
    Fail(DataLoadFailed,
         u"%1: row %2 %3. Data CSV File: %4"_s.arg(getErrorText(DataLoadFailed), QString::number(row), reason,
                                                   file));
}
} // namespace

ExternalLoad::ExternalLoad(const QString &path, const EDMeta &definition)
    : m_definition(definition)
    , m_database(path)
    , m_table(u"main."_s + Database::Quoted(definition.DBTableName))
{
    for (const EDMeta_Column *column : definition.Columns()) {
        m_columns.append({column, Schema::ExternalColumnKind(column->DataType, column->DataSubType)});
        m_fields << column->DBFieldName;
        if (column->isPartOfPrimaryKey)
            m_keys << column->DBFieldName;
    }
}

void ExternalLoad::ProcessMultipleRawEDData(const QStringList &files)
{
    m_database.Transaction([&] {
        // Done once ahead of the loop, or the second file would wipe out the rows of the first.
        if (m_definition.updateType == EDMeta::replaceAllData)
            m_database.Execute(u"DELETE FROM "_s + m_table);
        for (const QString &file : files)
            ProcessRawEDData(file);
    });
}

QStringList ExternalLoad::Description() const
{
    QStringList lines{u"Format=Delimited(%1)"_s.arg(CharacterOf(m_definition.delimiter)), u"MaxScanRows=0"_s,
                      u"DecimalSymbol="_s + CharacterOf(m_definition.decimalSymbol()), u"CharacterSet=OEM"_s,
                      m_definition.hasFileHeader ? u"ColNameHeader=TRUE"_s : u"ColNameHeader=FALSE"_s};
    for (const auto &[column, kind] : m_columns) {
        // Whole numbers are declared FLOAT as well, and their range is checked in NumberOf. Dates
        // and truth values are declared TEXT because ValueOf converts them itself.
        const bool isNumber = kind == Kind::Integer || kind == Kind::Double;
        lines << u"Col%1=%2 %3"_s.arg(QString::number(column->ColumnExportIndex), column->DBFieldName,
                                      kind == Kind::Currency ? u"CURRENCY"_s
                                          : isNumber         ? u"FLOAT"_s
                                                             : u"TEXT"_s);
    }
    return lines;
}

void ExternalLoad::ProcessRawEDData(const QString &file)
{
    const QString fields = Database::Quoted(m_fields);
    // LIMIT 0 takes over the columns without rows. SQLite copies no keys or constraints this way,
    // so a key repeated within the file shows up only at the INSERT below.
    m_database.Execute(u"CREATE TABLE %1 AS SELECT %2 FROM %3 LIMIT 0"_s.arg(Incoming, fields, m_table));
    // Has to come before ReadRows, which hands its readers only the path and code page, not the
    // delimiter or decimal symbol.
    TextTable::BuildSchemaIni(file, Description());
    ReadRows(file);
    // A stored row with key 7 is deleted when the file brings 7 again, and the INSERT then adds
    // the new one. Without key columns there is nothing to compare, and the rows are simply added.
    if (m_definition.updateType == EDMeta::appendData && !m_keys.isEmpty())
        m_database.Execute(u"DELETE FROM %1 WHERE (%2) IN (SELECT %2 FROM %3)"_s.arg(
            m_table, Database::Quoted(m_keys), Incoming));
    Failures::Describe(
        u"ERROR: "_s,
        [&] {
            m_database.Execute(u"INSERT INTO %1 (%2) SELECT %2 FROM %3"_s.arg(m_table, fields, Incoming));
        },
        u" Data CSV File: "_s + file);
    // Frees the name for the next file's CREATE TABLE.
    m_database.Execute(u"DROP TABLE "_s + Incoming);
    TextTable::DeleteSchemaIniSection(file);
}

void ExternalLoad::ReadRows(const QString &file)
{
    const int codePage = TextTable::GuessCodePage(file);
    TextTable probe(file, codePage);
    // Reads on until two fields have been seen. If the file ends first, the delimiter is taken to
    // be wrong, so a file with a single column is refused too. The loop below uses a reader of its
    // own and starts from the beginning.
    while (probe.Width() < 2) {
        if (!probe.Next() && probe.Width() < 2)
            Fail(WrongDelimiter);
    }

    Database::Statement insert(m_database, Incoming, m_fields);
    TextTable rows(file, codePage);
    for (int row = 1; rows.Next(); ++row) {
        // A last row without a line end passes if it has all its fields. With five columns
        // defined, one that stops after two counts as cut off.
        if (rows.LacksClosingQuote() || (rows.LacksLineEnd() && rows.FieldCount() < m_columns.size()))
            FailAt(file, row, u"is cut off"_s);
        if (LacksValue(rows))
            continue;
        int parameter = 0;
        for (const Column &column : std::as_const(m_columns)) {
            const QVariant value = ValueOf(column, rows);
            const std::string_view text = rows.Field(column.Definition->ColumnExportIndex);
            // A blank text is stored as null, but a text that cannot be converted ends the whole
            // load.
            if (!value.isValid() && !IsBlank(text))
                FailAt(file, row,
                       u"has \"%1\" for %2"_s.arg(QString::fromUtf8(text), column.Definition->DBFieldName));
            insert.Bind(++parameter, value);
        }
        insert.Run();
    }
}

// Key columns count as required. A Boolean is exempt because its blank text means false, not a
// missing value.
bool ExternalLoad::LacksValue(const TextTable &rows) const
{
    return std::ranges::any_of(m_columns, [&](const Column &column) {
        const EDMeta_Column &defined = *column.Definition;
        return (defined.Required || defined.isPartOfPrimaryKey) && column.Kind != Kind::Boolean
            && IsBlank(rows.Field(defined.ColumnExportIndex));
    });
}

QVariant ExternalLoad::ValueOf(const Column &column, const TextTable &rows)
{
    static const QStringList yes{u"on"_s, u"true"_s, u"yes"_s, u"1"_s};
    const std::string_view text = rows.Field(column.Definition->ColumnExportIndex);
    if (column.Kind == Kind::Boolean)
        return yes.contains(QString::fromUtf8(text).trimmed(), Qt::CaseInsensitive);
    if (IsBlank(text))
        return {};
    if (column.Kind == Kind::Text)
        return QString::fromUtf8(text);
    if (column.Kind != Kind::Date)
        return NumberOf(column.Kind, FieldValues::Number(text, rows.DecimalSymbol()));
    const auto moment = FieldValues::Moment(QString::fromUtf8(text), column.Definition->Meta_csvDateFormat);
    return moment ? QVariant(*moment) : QVariant();
}
