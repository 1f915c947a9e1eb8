/*
 * Defines the tables and queries for data that users bring themselves: how a file is laid out,
 * which columns it has, and how it is joined to a report. ED_Columns belongs to ED_Definitions by
 * EdDefinitionId, while the columns and key pairs of a join belong to ED_JoinDefinitions by
 * JoinId. Joins name external columns by text, and the queries compare those names with
 * ED_Columns. ColumnsInJoinDefinition is the base of the other two queries and has to exist when
 * they are read. JoinedColumnsInUse starts from ED_Columns, so a column that no join uses still
 * appears, with NULL for the join.
 */
#include "reportstore/Schema.h"

#include "reportstore/SchemaTypes.h"

using namespace Qt::StringLiterals;

namespace {
// Defined before the tables because their Builder texts are made from it while the program's
// globals are initialised.
const QString Module = u" (DBBuilder_EDDefinition)"_s;
} // namespace

namespace Schema {

// The CHECK counts characters, not bytes: a DBFileBaseName of 64 characters is accepted, and with
// 65 the INSERT or UPDATE fails. DefName has no unique constraint, so only EdDefinitionId
// identifies a definition for certain.
const Table Definitions{
    u"ED_Definitions"_s,
    u"CreateDefinitionTable"_s + Module,
    {{u"EdDefinitionId"_s, Identity, u"identity column"_s},
     {u"DefName"_s, Text + NotNull, u"Name of this Definition"_s},
     {u"Description"_s, Text + NotNull},
     {u"DBFolderName"_s, Text + NotNull, u"Name of DB containing data for this external data source"_s},
     {u"DBFileBaseName"_s, Text + NotNull + u" CHECK (length(DBFileBaseName) <= 64)"_s,
      u"Name of DB containing data for this external data source"_s},
     {u"DBTableName"_s, Text + NotNull, u"Name of Table in DB"_s},
     {u"DBFileType"_s, Text + NotNull, u"type of DB: mdb, sql, mysql"_s},
     {u"InputFileType"_s, Text,
      u"Currently just lets you know if you just need to go to [MDB Table Name] or for the custom sections when importing/creating the table. Could be whatever (mdb, csv, tab, txt)\""_s},
     {u"InputFileLocationType"_s, Text,
      u"LocationType = FTP   <-- placeholder keyword for automated updates. Always something like 'Local' for 7.1"_s},
     {u"URL"_s, Text, u"URL = ftp.example.com <-- if above isn't local then go here"_s},
     {u"Path"_s, Text, u" path to the file"_s},
     {u"FileName"_s, Text, u"File name. Kept separate for FTP cd and get calls"_s},
     {u"UserName"_s, Text, u"Remote username. Could in theory be UNC as well - Encrypted"_s},
     {u"Password"_s, Text, u"Remote password. Could in theory be UNC as well - Encrypted"_s},
     {u"Delimiter"_s, Text + NotNull, u"tab, space, comma, etc. (ascii value of delimeter)"_s},
     {u"DecimalSymbol"_s, Text, u"period, comma, etc. (ascii value of decimalSymbol)"_s},
     {u"isTextQualified"_s, Text + NotNull,
      u"character,  quotes, single quotes, etc  (store ascii value of delimeter)"_s},
     {u"hasFileHeader"_s, Boolean + NotNull, u"does the raw data file have a header row ? "_s},
     {u"UpdateType"_s, Integer + NotNull, u" 0=none / 1=append / 2=replace all / 3=replace with newest "_s}}};

// The key lets two definitions each have a field "Amount", but one definition cannot have both
// "Amount" and "AMOUNT", because FieldName compares without case. The column isPartOfPrimaryKey
// describes the key of the table that holds the imported data and has no effect on the key here.
const Table DefinitionColumns{
    u"ED_Columns"_s,
    u"CreateDefColumnTable"_s + Module,
    {{u"EdDefinitionId"_s, Integer + NotNull, u"References Definition Table"_s},
     {u"FieldName"_s, Text + NotNull, u"Unique name for the new DB column. (Required)"_s},
     {u"SourceColumnIndex"_s, Integer + NotNull, u"which (csv) column corresponds to the MDB Field Name "_s},
     {u"FieldDescription"_s, Text, u"-"_s},
     {u"Caption"_s, Text, u"Description of Field (Optional value for MDB  field)"_s},
     {u"FieldType"_s, Text + NotNull, u"Description of Field (Optional value for MDB  field)"_s},
     {u"DefaultValue"_s, Text, u"Optional value for DB  field"_s},
     {u"Required"_s, Boolean + NotNull, u"Optional value for DB  field"_s},
     {u"Meta_DataType"_s, Text + NotNull, u"Standard LL meta field names"_s},
     {u"Meta_DataSubType"_s, Text, u"Standard LL meta field names"_s},
     {u"Meta_DataFormat"_s, Text, u"Standard LL meta field names"_s},
     {u"Meta_Decimals"_s, Integer + NotNull, u"Standard LL meta field names"_s},
     {u"Meta_Accumulation"_s, Text, u"Standard LL meta field names"_s},
     {u"Meta_OkToSum"_s, Boolean + NotNull, u"Standard LL meta field names"_s},
     {u"isPartOfPrimaryKey"_s, Boolean + NotNull, u"will build key in data mdb based on this value"_s},
     {u"Meta_csvDateFormat"_s, Text, u"yyyymmdd, mmddyyyy, ddmmyyyy"_s}},
    u"PRIMARY KEY (EdDefinitionId, FieldName)"_s};

// The empty braces stand for Constraint, so that the last text lands in Index and is run as its
// own statement. The index follows the NOCASE collation of JoinName: "Costs" and "costs" cannot
// both exist. EdDefinitionId points into the definition database, which a SQLite foreign key could
// not reach.
const Table JoinDefinitions{
    u"ED_JoinDefinitions"_s,
    u"CreateJoinDefsTable"_s + Module,
    {{u"JoinId"_s, Identity, u"identity field"_s},
     {u"JoinName"_s, Text + NotNull, u"Display/Reference Name - used by UI --- Must be unique"_s},
     {u"LLReportGuid"_s, Text + NotNull, u"LRC GUID for report"_s},
     {u"EdDefinitionId"_s, Integer + NotNull, u"References ED_Definition"_s}},
    {},
    u"CREATE UNIQUE INDEX UK_JoinName ON ED_JoinDefinitions (JoinName)"_s};

// EdColumnName refers to ED_Columns.FieldName by its text, not by a number. When a field is
// renamed or removed there, the row here stays as it was, and JoinedColumnsNotInEDDefs is the
// query that finds it.
const Table JoinColumns{u"ED_JoinDefColumns"_s,
                        u"CreateJoinDefsColsTable"_s + Module,
                        {{u"ColId"_s, Identity, u"identity field"_s},
                         {u"JoinId"_s, Integer + NotNull, u"references ED_JoinDefinitions"_s},
                         {u"EdColumnName"_s, Text + NotNull, u"Name of mapped column"_s},
                         {u"MultipleMatchesAction"_s, Text, u"sum, count,min,max,first,last"_s}}};

// The key has three parts, so one report column may be paired with several external columns, but
// the same pair occurs once in a join and therefore has a single JoinOperator.
const Table JoinKeyPairs{
    u"ED_JoinDefKeyPairs"_s,
    u"CreateJoinDefKeyPairsTable"_s + Module,
    {{u"JoinId"_s, Integer + NotNull, u"References ED_JoinDefinitions"_s},
     {u"LLKeyColumn"_s, Text + NotNull, u"ExportColumn to Key From"_s},
     {u"EDKeyColumn"_s, Text + NotNull, u"External Data Column field name - references ED_Columns table"_s},
     {u"LLKeyValue"_s, Text, u"-"_s},
     {u"EDKeyValue"_s, Text, u"-"_s},
     {u"JoinOperator"_s, Text, u"allowed: =, <>, like, >"_s}},
    u"PRIMARY KEY (JoinId, LLKeyColumn, EDKeyColumn)"_s};

// The LEFT JOIN keeps a join that has no columns yet, as one row with columnName NULL. The aliases
// matter: the two queries below use JoinID, EdDefinitionID and columnName.
const Query ColumnsInJoinDefinition{u"ColumnsInJoinDefinition"_s,
                                    u"CreateColumnsInJoinDefinitionQuery"_s + Module, uR"(
    SELECT d.JoinId AS JoinID, d.JoinName, d.EdDefinitionId AS EdDefinitionID, c.EdColumnName AS columnName
    FROM ED_JoinDefinitions d LEFT JOIN ED_JoinDefColumns c ON d.JoinId = c.JoinId)"_s};

// These two read ED_Columns through its link.
const Query JoinedColumnsInUse{u"JoinedColumnsInUse"_s, u"CreateJoinedColumnsInUseQuery"_s + Module, uR"(
    SELECT j.JoinID, j.JoinName, j.EdDefinitionID, j.columnName, c.EdDefinitionId AS ColumnDefinitionId,
        c.FieldName
    FROM ED_Columns c
    LEFT JOIN ColumnsInJoinDefinition j ON c.EdDefinitionId = j.EdDefinitionID AND c.FieldName = j.columnName)"_s};

// Finds what joins still name but their definition no longer has: the LEFT JOIN leaves FieldName
// NULL where nothing matched, and the WHERE keeps just those rows. If a join uses "Cost" and "Tax"
// and ED_Columns has only "Cost", "Tax" comes out. A join without columns comes out as well, with
// columnName NULL, since NULL matches no field.
const Query JoinedColumnsNotInEDDefs{u"JoinedColumnsNotInEDDefs"_s,
                                     u"CreateJoinedColumnsNotInEDDefsQuery"_s + Module, uR"(
    SELECT j.EdDefinitionID, j.columnName
    FROM ColumnsInJoinDefinition j
    LEFT JOIN ED_Columns c ON c.EdDefinitionId = j.EdDefinitionID AND c.FieldName = j.columnName
    WHERE c.FieldName IS NULL)"_s};

} // namespace Schema
