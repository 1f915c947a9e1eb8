/*
 * Lists the numbers by which failures are told apart and declares the lookup of their standard
 * messages. Failures::Fail throws with such a message when it is given no text, and Error::errDesc
 * uses the same lookup for a record without one. Zero is left out, as it means success in a
 * record.
 */
#pragma once

#include <QString>

/// The library's error numbers. Callers compare with them, so they never change.
namespace ErrorConstants {
enum Number {
    Corruption = 2,
    UnsupportedVersion = 5,
    MetaFileMissing = 20,
    ExportFailed = 21,
    MetaCorrupt = 23,
    DataFileMissing = 30,
    DataFileEmpty = 32,
    DataFileCorrupt = 33,
    MissingUserName = 101,
    ExporterCorrupt = 151,
    ExporterMissing = 152,
    ExporterVersion = 153,
    ExporterError = 154,
    InvalidConfig = 201,
    InvalidStore = 202,
    InvalidBucketType = 203,
    MissingReportGuid = 204,
    MissingProfileGuid = 205,
    MissingConfig = 206,
    Unreadable = 207,
    CustomRange = 208,
    MissingServerUrl = 250,
    ServerFailed = 251,
    InvalidDefinitionName = 301,
    InvalidRawFileName = 302,
    InvalidRawFile = 303,
    NotUpdateable = 304,
    ColumnsNotDefined = 305,
    InvalidDataDB = 307,
    NoDefinitions = 308,
    DefinitionWithoutColumns = 309,
    DuplicateDefinition = 310,
    DuplicateColumnKey = 311,
    InvalidColumn = 312,
    DataLoadFailed = 313,
    // Also stands for a delimiter or decimal symbol whose character code cannot be used, not only
    // for a file that does not split.
    WrongDelimiter = 314,
    BuildFailed = 400,
    FileLocked = 401,
    FileNotDeleted = 402,
    ControlDBMissing = 410,
    DataDBMissing = 411,
    DatabaseError = 420,
    DatabaseLocked = 421,
    NoRoom = 422,
    LinkRepairable = 423,
    LinkLost = 424,
    SecondDoubleByteLanguage = 450,
    VersionUnreadable = 900,
    Internal = 999,
    NothingToNameAfter = 3322,
    ColumnWithoutName = 12353,
};

/// Empty for a number without a standard message.
QString getErrorText(int number);
} // namespace ErrorConstants
