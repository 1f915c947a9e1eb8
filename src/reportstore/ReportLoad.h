#pragma once

#include "reportstore/ExportFiles.h"
#include "reportstore/LLAppTimer.h"
#include "reportstore/ReportData.h"
#include "reportstore/Schema.h"

class Meta;
class Meta_Table;
class TextTable;

/// Moves the rows of an export into the report's database. Each bucket replaces its old rows in a
/// transaction of its own, and its file is read row by row.
class ReportLoad {
public:
    /// `byRun`: a bucket replaces only the rows of its own run, not all of its period.
    ReportLoad(const QString &store, const Meta &meta, bool byRun);

    void LoadDataForReport();

private:
    struct Column {
        QString Field;
        int Position; ///< in this export
        Schema::Kind Kind;
    };

    void MatchColumns(const QString &store);
    void LoadBucket(int number, const Meta_Table &table);
    void CheckFile(const QString &file, const Meta_Table &table) const;
    void LoadRows(int number, const Meta_Table &table);
    void DescribeFile(const QString &file) const;
    void BindFields(Database::Statement &insert, const TextTable &rows) const;

    const Meta &m_meta;
    bool m_byRun;
    int m_codePage;
    ExportFiles m_files;
    ReportData m_data;
    QList<Column> m_columns;
    bool m_rowsSeen = false;
    LLAppTimer m_timer;
};
