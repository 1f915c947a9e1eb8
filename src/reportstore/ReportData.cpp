/*
 * Opens the control database and the database of one report, and deletes that report's rows and
 * statistics from them. Change runs the same work on both, and the clearing methods reduce their
 * task to a condition with its values, which Clear applies to the tables that the given database
 * has.
 */
#include "reportstore/ReportData.h"

#include "reportstore/DBLoader.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {
// Gives the path back so that the constructor can check a file in the same expression that opens
// it.
QString Existing(const QString &path, int errorNumber)
{
    if (!QFileInfo(path).isFile())
        Failures::Fail(errorNumber, u"ExecuteDataClearForDateRange() missing DB=[%1]"_s.arg(path));
    return path;
}
} // namespace

// Members are set up in the order of their declaration: the path has to stay ahead of the database
// that is opened from it.
ReportData::ReportData(const QString &store, const ReportKey &report)
    : m_report(report)
    , m_control(Existing(DBTools::getControlDBFullPath(store), ErrorConstants::ControlDBMissing))
    , m_path(DBTools::InStore(store, DBTools::ExportsFolder, DBTools::getDataDBFileName(store, report)))
    , m_data(Existing(m_path, ErrorConstants::DataDBMissing))
{
}

void ReportData::Change(const std::function<void(Database &)> &work)
{
    for (Database *database : {&m_data, &m_control})
        database->Transaction([&] { work(*database); });
}

void ReportData::ExecuteDataClearAll(Database &database)
{
    Clear(database, u"true"_s, {});
}

void ReportData::ExecuteDataClearForDateRange(Database &database, const Bucket &bucket)
{
    const QString period = u"PeriodType = ? AND PeriodStartDate = ?"_s;
    const QVariantList values{bucket.PeriodType, FieldValues::StoredDate(bucket.StartDate)};
    if (bucket.RunTime.isEmpty())
        Clear(database, period, values);
    else
        Clear(database, period + u" AND RunTime = ?"_s, values + QVariantList{bucket.RunTime});
}

void ReportData::Clear(Database &database, const QString &condition, const QVariantList &values)
{
    database.Execute(u"DELETE FROM Control_ExportStats WHERE %1 AND ReportID = ?"_s.arg(condition),
                     values + QVariantList{DBLoader::getReportID(database, m_report)});
    // The rows need no report ID in the condition, as this database belongs to one report. The
    // addresses are compared, so the work has to pass on the very object that Change gave it.
    if (&database == &m_data)
        database.Execute(u"DELETE FROM LL_Data WHERE "_s + condition, values);
}
