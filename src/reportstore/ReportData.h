#pragma once

#include "reportstore/DBTools.h"

#include <QDateTime>

/// The rows and statistics of one report. The control database and the report's own are on one
/// connection, so that a transaction changes both or neither.
class ReportData {
public:
    /// Rows of one period; with a run time, only those of that run.
    struct Bucket {
        QString PeriodType;
        QDateTime StartDate;
        QString RunTime{};
    };
    /// The name of the report's database on the connection.
    static inline const QString Own = QStringLiteral("report");

    ReportData(const QString &store, const ReportKey &report);

    Database &Connection() { return m_database; }
    const QString &Path() const { return m_path; }

    /// Both belong into a transaction.
    void ExecuteDataClearAll();
    void ExecuteDataClearForDateRange(const Bucket &bucket);

private:
    void Clear(const QString &condition, const QVariantList &values);

    ReportKey m_report;
    Database m_database;
    QString m_path;
};
