/*
 * Loads the text files of an export into the report's database. The constructor pairs the stored
 * columns with those of the export, and the resulting list drives the description of the file, the
 * insert statement and the binding of each row, so all three keep its order. Each bucket is
 * checked, then cleared and filled in its own transactions; a failure at a later table leaves the
 * earlier ones loaded. Help and configuration follow once the buckets are done.
 */
#include "reportstore/ReportLoad.h"

#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/TextFunctions.h"
#include "reportstore/DBLoader.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"
#include "reportstore/Meta.h"
#include "reportstore/TextTable.h"

#include <QFileInfo>
#include <QHash>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace ErrorConstants;
using Failures::Fail;

namespace {
// Parameter numbers of the insert statement, in the order of BucketFields. The report's columns
// follow from FirstField, which is 6, so a new bucket field needs a place in both lists.
enum Parameter { PeriodType = 1, PeriodStartDate, DateRange, DimensionDepth, IsRolledUp, FirstField };
const QStringList BucketFields{u"PeriodType"_s, u"PeriodStartDate"_s, u"DateRange"_s, u"DimensionDepth"_s,
                               u"isRolledUp"_s};

/// Where a row stands among the report's dimensions.
struct Place {
    int Depth;
    bool RolledUp = false;
    bool Dropped = false;
};

/// The places of the marked rows, by their numbers from 1 without the captions.
QHash<int, Place> MarkedRows(const Meta_Table &table, int deepest)
{
    // Of several marks on one row, the last in this order gives the depth.
    const QList<Meta_Row::DataRowType> types{Meta_Row::Subtotal, Meta_Row::Total, Meta_Row::Unknown,
                                             Meta_Row::Other};
    QList<Meta_Row *> marks = table.Rows();
    // Header marks are in none of the types and fall out here, as the captions are not loaded.
    marks.removeIf([&](const Meta_Row *mark) { return !types.contains(mark->RowType); });
    std::ranges::sort(marks, {}, [&](const Meta_Row *mark) {
        // Within one type the deeper mark comes later and wins: totals of D1 and D2 on one row
        // leave it at depth 1.
        return std::pair(types.indexOf(mark->RowType), mark->Depth());
    });

    QHash<int, Place> places;
    for (const Meta_Row *mark : std::as_const(marks)) {
        // Marks count the captions as row 1, so a mark on row 5 belongs to data row 4. An earlier
        // mark's place is taken up again, so that its flags add up while the depth is replaced.
        Place place = places.value(mark->RowNumber - 1, {deepest});
        const bool isTotal = mark->RowType == Meta_Row::Total;
        // A total stands one level above its dimension: D2 gives depth 1. For D0 the result is
        // held at 0 instead of -1.
        place.Depth = std::max(0, mark->Depth() - (isTotal ? 1 : 0));
        place.RolledUp |= isTotal;
        place.Dropped |= mark->RowType == Meta_Row::Subtotal;
        places.insert(mark->RowNumber - 1, place);
    }
    return places;
}

template <class T> QVariant OrNull(const std::optional<T> &value)
{
    return value ? QVariant(*value) : QVariant();
}

[[noreturn]] void FailFor(int number, const QString &file)
{
    Fail(number, u"%1 [%2]"_s.arg(getErrorText(number), file));
}
} // namespace

// The metadata is held by reference and must outlive this object. The columns are matched last
// because that needs the report's database open.
ReportLoad::ReportLoad(const QString &store, const Meta &meta, bool byRun)
    : m_meta(meta)
    , m_byRun(byRun)
    , m_codePage(Localisation::SetCharset(meta.CharacterSet))
    , m_files(store, meta.profileguid, meta.LrcReportGuid)
    , m_data(store, {meta.profileguid, meta.internalreportguid})
{
    MatchColumns(store);
}

/// The table has the columns of the report's first export. Later ones may have others, in another order.
void ReportLoad::MatchColumns(const QString &store)
{
    Meta stored;
    Error error;
    stored.LoadMetaDataFromDB(store, m_meta.profileguid, m_meta.LrcReportGuid, &error);
    if (error.errNum != 0)
        Fail(error.errNum, error.errDesc());
    QList<Meta_Column *> exported = m_meta.Columns();
    // In file order, the search below finds the leftmost of several exported columns with the same
    // GUID.
    std::ranges::sort(exported, {}, &Meta_Column::ColumnExportIndex);
    for (const Meta_Column *column : stored.Columns()) {
        const auto match = std::ranges::find(exported, column->ColumnGuid, &Meta_Column::ColumnGuid);
        if (match == exported.end()
            || !m_data.Connection().doesColumnExist(Schema::Data.Name, column->DBFieldName))
            continue;
        m_columns.append(
            {column->DBFieldName, (*match)->ColumnExportIndex, Schema::ReportColumnKind(column->DataType)});
        // A matched column is used up, so a second stored column with the same GUID gets the next
        // one. The iterator is invalid from here on.
        exported.erase(match);
    }
    if (m_columns.isEmpty())
        Fail(MetaCorrupt, u"The export has none of the columns of %1"_s.arg(m_data.Path()));
}

void ReportLoad::LoadDataForReport()
{
    int number = 0;
    for (const Meta_Table *table : m_meta.Tables()) {
        // The number picks the data file, so empty tables have to be counted too.
        ++number;
        if (TextFunctions::SameText(table->PeriodType, u"custom"))
            Fail(CustomRange);
        if (!table->IsEmpty)
            LoadBucket(number, *table);
    }
    Database &data = m_data.Connection();
    data.Transaction([&] {
        m_timer.Time(u"LoadDataForReport: Load Help File"_s, {},
                     [&] { DBLoader::LoadHelp(data, m_files.Help(), m_codePage); });
        m_timer.Time(u"LoadDataForReport: Load Config"_s, {},
                     [&] { DBLoader::LoadConfig(data, m_files.Config()); });
    });
}

void ReportLoad::LoadBucket(int number, const Meta_Table &table)
{
    if (!table.StartDate.isValid())
        FailFor(MetaCorrupt, m_files.Metadata());
    const QString file = m_files.Data(number);
    m_rowsSeen |= table.LineCount > 0;
    // A line count of 0 is believed only until some table has had rows. With counts of 5 and 0,
    // the second table is still loaded if its file has content; with 0 in the first table, that
    // one is just cleared and gets its statistics.
    const bool hasRows = table.LineCount > 0 || (m_rowsSeen && QFileInfo(file).size() > 0);
    // These checks come before the change, so a missing or empty file fails while the old rows are
    // still there.
    if (hasRows)
        m_timer.Time(u"LoadDataForReport: Test TextFileDump -Table:%1"_s.arg(number),
                     u"RowsCount:%1"_s.arg(table.LineCount), [&] {
                         CheckFile(file, table);
                         DescribeFile(file);
                     });

    const ReportData::Bucket bucket{table.PeriodType, table.StartDate, m_byRun ? table.RunTime : QString()};
    // This runs once for each database: both are cleared and get the statistics, but the rows go
    // only into the report's own.
    m_data.Change([&](Database &database) {
        m_timer.Time(
            u"LoadDataForReport: Clear Data For Range:%1 -- %2"_s.arg(number).arg(
                CommonProcs::GetFileName(m_data.Path())),
            u"PeriodType: %1 StartDate:%2"_s.arg(table.PeriodType, FieldValues::StoredDate(table.StartDate)),
            [&] { m_data.ExecuteDataClearForDateRange(database, bucket); });
        if (hasRows && &database == &m_data.Connection())
            m_timer.Time(
                u"LoadDataForReport: Move Data from Temp table into ll_data table -Table:%1"_s.arg(number),
                {}, [&] { LoadRows(number, table); });
        m_timer.Time(u"LoadDataForReport: Load Stats -Table:%1"_s.arg(number), {},
                     [&] { DBLoader::LoadStats(database, m_meta, table); });
    });
}

void ReportLoad::CheckFile(const QString &file, const Meta_Table &table) const
{
    if (!QFileInfo(file).isFile())
        FailFor(DataFileMissing, file);
    if (QFileInfo(file).size() == 0)
        FailFor(DataFileEmpty, file);
    if (!DBTools::isRoomInDataMDB(m_data.Path(), file, table.LineCount))
        Fail(NoRoom, u"%1 ( database:%2; datafile:%3)"_s.arg(getErrorText(NoRoom), m_data.Path(), file));
}

void ReportLoad::DescribeFile(const QString &file) const
{
    QStringList lines{u"Format=Delimited(,)"_s, u"DecimalSymbol=."_s, u"MaxScanRows=0"_s,
                      u"OEM=CharacterSet"_s, u"ColNameHeader=FALSE"_s};
    // Only matched columns are listed, under their position in this export: position 4 gives
    // "Col4=F4 TEXT".
    for (const Column &column : m_columns)
        lines << u"Col%1=F%1 TEXT"_s.arg(column.Position);
    TextTable::BuildSchemaIni(file, lines);
}

// Runs inside the transaction of LoadBucket, so a failure at the end also undoes the clearing and
// the rows already inserted.
void ReportLoad::LoadRows(int number, const Meta_Table &table)
{
    QStringList fields = BucketFields;
    for (const Column &column : std::as_const(m_columns))
        fields << column.Field;
    Database::Statement insert(m_data.Connection(), u"LL_Data"_s, fields);
    // These three values are the same for the whole bucket and are bound once, ahead of the loop.
    insert.Bind(PeriodType, table.PeriodType);
    insert.Bind(PeriodStartDate, FieldValues::StoredDate(table.StartDate));
    // The first table carries the period in the words of the metadata, the others their start
    // date, with no leading zeros in month and day.
    insert.Bind(DateRange, number == 1 ? m_meta.TimePeriod : table.StartDate.date().toString(u"yyyy-M-d"));

    const int deepest = table.getDeepestDataRowDimension();
    const QHash<int, Place> marked = MarkedRows(table, deepest);
    TextTable rows(m_files.Data(number), m_codePage);
    rows.Next(); // the captions
    int count = 0;
    while (rows.Next()) {
        // Dropped rows are counted as well, since the marks and the check at the end go by the
        // position in the file. A row without a mark is at the deepest level.
        const Place place = marked.value(++count, {deepest});
        if (place.Dropped)
            continue;
        insert.Bind(DimensionDepth, place.Depth);
        insert.Bind(IsRolledUp, place.RolledUp);
        BindFields(insert, rows);
        insert.Run();
    }
    // Cut inside its last row, a file could pass a position of 30 off as 3.
    if (count < table.LineCount || rows.LacksLineEnd() || rows.LacksClosingQuote())
        FailFor(DataFileCorrupt, m_files.Data(number));
}

/// What is no value of its column's kind becomes null.
void ReportLoad::BindFields(Database::Statement &insert, const TextTable &rows) const
{
    // Moves in step with the columns, in the order in which LoadRows appended their names to the
    // statement.
    int parameter = FirstField;
    for (const Column &column : m_columns) {
        const std::string_view text = rows.Field(column.Position);
        // The kinds come from ReportColumnKind, which gives Double, Boolean, Date or Text, so the
        // last branch takes the texts, "DateString" columns among them.
        if (column.Kind == Schema::Kind::Double)
            insert.Bind(parameter, OrNull(FieldValues::Number(text)));
        else if (column.Kind == Schema::Kind::Boolean)
            insert.Bind(parameter, OrNull(FieldValues::Truth(QString::fromUtf8(text))));
        else if (column.Kind == Schema::Kind::Date)
            insert.Bind(parameter, OrNull(FieldValues::Moment(QString::fromUtf8(text))));
        else
            insert.BindField(parameter, text);
        ++parameter;
    }
}
