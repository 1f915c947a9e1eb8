#pragma once

#include "reportstore/DBTools.h"

#include <QDateTime>

/// The rows and statistics of one report. The control database has the statistics too.
class ReportData {
public:
    /// Rows of one period; with a run time, only those of that run.
    struct Bucket {
        QString PeriodType;
        QDateTime StartDate;
        QString RunTime{};
    };

    ReportData(const QString &store, const ReportKey &report);

    /// The report's own database.
    Database &Connection() { return m_data; }
    const QString &Path() const { return m_path; }

    /// Does the work in the report's database and then in the control database, each in a transaction of its
    /// own. If that is cut short, the control database lags behind until the same rows are loaded again.
    void Change(const std::function<void(Database &)> &work);
    /// Both belong into such a change.
    void ExecuteDataClearAll(Database &database);
    void ExecuteDataClearForDateRange(Database &database, const Bucket &bucket);

private:
    void Clear(Database &database, const QString &condition, const QVariantList &values);

    ReportKey m_report;
    Database m_control;
    QString m_path;
    Database m_data;
};
