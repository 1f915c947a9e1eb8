#include "reportstore/ReportData.h"

#include "reportstore/DBLoader.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {
QString Existing(const QString &path, int errorNumber)
{
    if (!QFileInfo(path).isFile())
        Failures::Fail(errorNumber, u"ExecuteDataClearForDateRange() missing DB=[%1]"_s.arg(path));
    return path;
}
} // namespace

ReportData::ReportData(const QString &store, const ReportKey &report)
    : m_report(report)
    , m_database(Existing(DBTools::getControlDBFullPath(store), ErrorConstants::ControlDBMissing))
    , m_path(DBTools::InStore(store, DBTools::ExportsFolder, DBTools::getDataDBFileName(store, report)))
{
    m_database.Attach(Existing(m_path, ErrorConstants::DataDBMissing), Own);
}

void ReportData::ExecuteDataClearAll()
{
    Clear(u"true"_s, {});
}

void ReportData::ExecuteDataClearForDateRange(const Bucket &bucket)
{
    const QString period = u"PeriodType = ? AND PeriodStartDate = ?"_s;
    const QVariantList values{bucket.PeriodType, FieldValues::StoredDate(bucket.StartDate)};
    if (bucket.RunTime.isEmpty())
        Clear(period, values);
    else
        Clear(period + u" AND RunTime = ?"_s, values + QVariantList{bucket.RunTime});
}

void ReportData::Clear(const QString &condition, const QVariantList &values)
{
    for (const QString &schema : {DBLoader::Main, Own})
        m_database.Execute(
            u"DELETE FROM %1.Control_ExportStats WHERE %2 AND ReportID = ?"_s.arg(schema, condition),
            values + QVariantList{DBLoader::getReportID(m_database, m_report, schema)});
    m_database.Execute(u"DELETE FROM %1.LL_Data WHERE %2"_s.arg(Own, condition), values);
}
