/*
 * Defines, as constant data, the tables and saved queries of the control database. Rows refer to
 * one another by number: a report holds its profile's ProfileID, and statistics, columns and data
 * files hold a ReportID. The queries follow these numbers with inner joins and hand out GUIDs
 * beside the data, so a row whose parent is gone drops out of their results. Nothing runs here;
 * Schema::Create is given one of these values together with a database. Queries and index
 * statements repeat table and column names as plain text, so a renamed column has to be changed in
 * each of them by hand.
 */
#include "reportstore/Schema.h"

#include "reportstore/SchemaTypes.h"

using namespace Qt::StringLiterals;

namespace {
// Has to stay above the tables: globals of one source file are initialised in the order of their
// definitions, and each Builder below is put together from this text, as in "CreateProfileTable
// (DBBuilder_ControlObjects)".
const QString Module = u" (DBBuilder_ControlObjects)"_s;
} // namespace

namespace Schema {

// The key is ProfileID alone. The table puts no unique constraint on ProfileGUID, so code that
// adds a profile has to look for an existing one itself. The last three columns may be NULL, and
// ReportMeta passes ServerURL and ServerHostName on as they are.
const Table Profiles{u"Control_Profile"_s,
                     u"CreateProfileTable"_s + Module,
                     {{u"ProfileID"_s, Identity, u"Identity Column"_s},
                      {u"ProfileGUID"_s, Text + NotNull, u"LRC GUID"_s},
                      {u"ProfileDescription"_s, Text + NotNull, u"profile name"_s},
                      {u"StartWeekDay"_s, Text + NotNull, u"start week day : sunday, monday, tues, etc"_s},
                      {u"LastBackupRestored"_s, Date, u"-"_s},
                      {u"ServerHostName"_s, Text, u"-"_s},
                      {u"ServerURL"_s, Text, u"-"_s}}};

// ProfileID is the number that the queries below join on, so the profile's row has to be there
// first for its number to be known. ReportGUID has the NOCASE collation of Text: "ab12" and "AB12"
// are equal to a WHERE clause, and GUIDs that differ only in case need something more to tell them
// apart.
const Table Reports{
    u"Control_Report"_s,
    u"CreateReportTable"_s + Module,
    {{u"ReportID"_s, Identity, u"Identity Column"_s},
     {u"ReportGUID"_s, Text + NotNull,
      u"Identity Column - LRC GUID + unique 6 digit prefix to make case insensitive unique "_s},
     {u"ProfileID"_s, Integer + NotNull, u"References profile table"_s},
     {u"ReportName"_s, Text + NotNull, u"report name"_s},
     {u"isCustom"_s, Boolean + NotNull, u"is this a custom report"_s},
     {u"CustomReportLastChange"_s, Date, u"-"_s},
     {u"LastExportTime"_s, Date, u"-"_s},
     {u"Language"_s, Text + NotNull, u"-"_s},
     {u"CharacterSet"_s, Text + NotNull, u"-"_s}}};

// Its key is an index with a name, which a migration can replace.
const Table ExportStats{
    u"Control_ExportStats"_s,
    u"CreateStatsTable"_s + Module,
    {{u"ReportID"_s, Integer + NotNull, u"references report table"_s},
     {u"PeriodType"_s, Text + NotNull, u"PeriodType: daily, weekly, monthly, quarterly, yearly"_s},
     {u"PeriodStartDate"_s, Date + NotNull,
      u"Bucket IE: Jan 2004 (monthly data) = 1/1/2004; Aug 2, 2004 (daily data) = 8/2/2004 "_s},
     {u"PeriodEndDate"_s, Date, u"- (not used in v7.1)"_s},
     {u"RunTime"_s, Text, u"used in RKX data storage "_s},
     {u"DateRange"_s, Text + NotNull},
     {u"Watermark"_s, Date + NotNull, u"-"_s},
     {u"LastExportTime"_s, Date, u"-"_s},
     {u"isBucketFull"_s, Boolean + NotNull, u"does this bucket have complete data"_s},
     {u"isExpressData"_s, Boolean + NotNull, u"is the data for this bucket Express data?"_s},
     {u"hasDataInBucket"_s, Boolean + NotNull, u"is there any data in this bucket"_s},
     {u"availableNumTableItems"_s, Integer + NotNull, u"-"_s},
     {u"cfgNumTableItems"_s, Integer + NotNull, u"-"_s},
     {u"AvailableNumTableItems_Dim2"_s, Integer + NotNull, u"-"_s},
     {u"cfgNumTableItems_Dim2"_s, Integer + NotNull, u"-"_s}},
    {},
    u"CREATE UNIQUE INDEX Control_ExportStats_PrimaryKey "
    "ON Control_ExportStats (PeriodType, PeriodStartDate, ReportID, RunTime)"_s};

// One row for each column of a report. ReportColumnMeta returns the rows by ColumnID, which rises
// with each insertion, so readers get the columns in the order they were added. A column added
// late comes last, whatever its ColumnExportIndex or SortOrder says.
const Table ReportColumns{
    u"Control_Column"_s,
    u"CreateColumnMetaTable"_s + Module,
    {{u"ColumnID"_s, Identity, u"Identity Column"_s},
     {u"ColumnGUID"_s, Text + NotNull, u"GUID of Column in LRC"_s},
     {u"dbFieldName"_s, Text + NotNull, u"D or M == Dimension or Measure"_s},
     {u"FieldType"_s, Text + NotNull, u"D or M == Dimension or Measure"_s},
     {u"FieldTypeCount"_s, Integer, u"Count within type - Dimension or Measure Type"_s},
     {u"LocalizedString"_s, Text, u"Display Name of Column"_s},
     {u"ReportID"_s, Integer + NotNull, u"Relates to Report Table"_s},
     {u"ColumnExportIndex"_s, Integer + NotNull, u"Index of field with in data exported "_s},
     {u"DrillDownGuid"_s, Text, u"LRC Guid of drill down"_s},
     {u"DataType"_s, Text + NotNull, u"data type of Column --number, string, etc"_s},
     {u"DataSubType"_s, Text, u"data sub type of Column --currency, etc "_s},
     {u"DataFormat"_s, Text, u"data format of Column --example: $ "_s},
     {u"Decimals"_s, Integer, u"Decimals following decimal point "_s},
     {u"Accumulation"_s, Text, u"Accumulation type for Column --sum, count, average "_s},
     {u"okToSum"_s, Boolean, u"Accumulation type for Column --sum, count, average "_s},
     {u"SortOrder"_s, Integer,
      u"0 = not a sorted column; or 1 for primary sort, 2 if secondary sort, 3 ..."_s}}};

// Ties a report to the file and table that hold its data. ReportId is spelled differently from
// Control_Report.ReportID, which does no harm in SQL, as SQLite ignores the case of column names.
const Table DataFiles{
    u"Control_dbDataFile"_s,
    u"CreateDataFileTable"_s + Module,
    {{u"DataFileId"_s, Identity, u"Identity Column"_s},
     {u"ReportId"_s, Integer + NotNull, u"References report table"_s},
     {u"DataFileBaseName"_s, Text + NotNull,
      u"Basename of file. Used to find db, cfg, meta, and help files ( relative to this data store)"_s},
     {u"DBFileType"_s, Text + NotNull, u"mdb, sql, mysql, etc"_s},
     {u"DataTableName"_s, Text + NotNull, u"data table name within MDB file"_s},
     {u"StartDate"_s, Date, u"Earliest date of data in MDB"_s},
     {u"EndDate"_s, Date, u"Most recent data of data in MDB"_s},
     {u"LinkTableName"_s, Text, u"Name of Link Table used for Glintboards to access report data"_s}}};

// Both versions are texts, so a comparison in SQL goes character by character and puts "10" before
// "9"; compare them as numbers outside the database. The table has no key and would take a second
// row.
const Table Version{
    u"Control_Version"_s,
    u"CreateVersionTable"_s + Module,
    {{u"Version"_s, Text + NotNull,
      u"Major Schema Version. The earliest schema version that can read/write to this datastore"_s},
     {u"MinorVersion"_s, Text + NotNull,
      u"Minor Schema Version of DataStore (schema version/last updated version)"_s},
     {u"BuildNumber"_s, Text + NotNull, u"Build number of Initial Install"_s},
     {u"TimeStamp"_s, Date + NotNull, u"TimeStamp of Install"_s}}};

// The key takes over the NOCASE collation of its column, so "Sales" and "SALES" are one link and
// inserting the second fails.
const Table Links{u"LinkedTables"_s,
                  u"CreateLinkedTablesTable"_s + Module,
                  {{u"Name"_s, Text + NotNull, u"Name of the link"_s},
                   {u"File"_s, Text + NotNull, u"Database to attach"_s},
                   {u"SourceTable"_s, Text + NotNull, u"Table in that database"_s}},
                  u"PRIMARY KEY (Name)"_s};

// Yields one row for each data file, not for each report: a report with two files comes twice, and
// one without a file is absent, because both joins are inner.
const Query GetDBLocation{u"GetDBLocation"_s, u"CreateGetDBLocationQuery"_s + Module, uR"(
    SELECT p.ProfileGUID, r.ReportGUID, df.DataFileBaseName, df.DataTableName, df.DBFileType, df.LinkTableName
    FROM Control_Profile p JOIN Control_Report r ON p.ProfileID = r.ProfileID
    JOIN Control_dbDataFile df ON r.ReportID = df.ReportId)"_s};

// A report's own database has this query too, so it may read only tables that are created there as
// well; Control_dbDataFile is not one of them. RunTime belongs to the unique index of the
// statistics but not to this result, so one period can come back in several rows.
const Query ProfileReportStats{u"ProfileReportStats"_s, u"CreateProfileReportStatsQuery"_s + Module, uR"(
    SELECT p.ProfileGUID, r.ReportGUID, s.PeriodType, s.PeriodStartDate, s.PeriodEndDate, s.Watermark,
        s.LastExportTime, s.isBucketFull, s.isExpressData, s.hasDataInBucket, s.availableNumTableItems,
        s.cfgNumTableItems, s.AvailableNumTableItems_Dim2, s.cfgNumTableItems_Dim2, r.ReportID, s.DateRange
    FROM Control_Profile p JOIN Control_Report r ON p.ProfileID = r.ProfileID
    JOIN Control_ExportStats s ON r.ReportID = s.ReportID)"_s};

// A profile without reports does not appear, as the join needs a row on both sides. To list such
// profiles, read Control_Profile itself.
const Query ProfileReportList{u"ProfileReportList"_s, u"CreateProfileReportListQuery"_s + Module, uR"(
    SELECT p.ProfileGuid, p.ProfileDescription AS ProfileName, p.ProfileId, r.ReportGuid, r.reportName,
        r.reportID
    FROM Control_Profile p JOIN Control_Report r ON p.ProfileID = r.ProfileID)"_s};

// Gives one row for each report, since ProfileID is unique in Control_Profile. The brackets merely
// quote the column name, which SQLite accepts.
const Query ReportMeta{u"ReportMeta"_s, u"CreateReportMetaQuery"_s + Module, uR"(
    SELECT p.ProfileGUID, r.ReportGUID, p.ProfileDescription, r.ReportName, p.StartWeekDay, r.isCustom,
        r.[Language], r.CharacterSet, r.LastExportTime, r.CustomReportLastChange, p.ServerURL,
        p.ServerHostName
    FROM Control_Profile p JOIN Control_Report r ON p.ProfileID = r.ProfileID)"_s};

// The sorting has to happen in here, because ColumnID is not among the result's columns and a
// caller could not sort by it afterwards.
const Query ReportColumnMeta{u"ReportColumnMeta"_s, u"CreateReportColumnMetaQuery"_s + Module, uR"(
    SELECT p.ProfileGUID, r.ReportGUID, c.ColumnGUID, c.DBFieldName, c.FieldType, c.FieldTypeCount,
        c.LocalizedString, c.ColumnExportIndex, c.DrillDownGuid, c.DataType, c.DataSubType, c.DataFormat,
        c.Decimals, c.Accumulation, c.okToSum, c.SortOrder
    FROM Control_Profile p JOIN Control_Report r ON p.ProfileID = r.ProfileID
    JOIN Control_Column c ON r.ReportID = c.ReportID
    ORDER BY c.ColumnID)"_s};

} // namespace Schema
