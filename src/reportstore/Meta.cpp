/*
 * Fills the object from the control database, first with the record of one report and then with
 * its columns. Both queries use the internal GUID, which is made from the given one beforehand.
 * Failures of the load go to the error object that the caller passes, not to this object's own.
 */
#include "reportstore/Meta.h"

#include "reportstore/CommonFunctions.h"
#include "reportstore/DBTools.h"
#include "reportstore/Numbered.h"

using namespace Qt::StringLiterals;

Meta_Column *Meta::getColumn(const QVariant &index) const
{
    return Numbered(m_columns, index);
}

Meta_Table *Meta::getMetaTable(const QVariant &index) const
{
    return Numbered(m_tables, index);
}

void Meta::LoadMetaDataFromDB(const QString &datastoreloc, const QString &profileguid,
                              const QString &LrcReportGuid, QObject *oError)
{
    // The parameter hides the member of the same name.
    this->LrcReportGuid = LrcReportGuid;
    internalreportguid = CommonFunctions::MakeInternalReportGuid(LrcReportGuid);
    ::Error &error = Failures::RecordOf(oError);
    // An error left from an earlier call would otherwise look like one of this load.
    error.clearErr();
    Failures::Attempt(error, [&] {
        const QString control = DBTools::getControlDBFullPath(datastoreloc);
        ReadReportRecord(control, profileguid);
        ReadColumnRecords(control, profileguid);
    });
}

void Meta::ReadReportRecord(const QString &control, const QString &profile)
{
    const Database::Rows rows = DBTools::getRecordSet(
        control,
        u"SELECT isCustom, ProfileDescription, ReportName, StartWeekDay, Language, CharacterSet, ServerURL, "
        "ServerHostName FROM ReportMeta WHERE ProfileGUID = ? AND ReportGUID = ?"_s,
        {profile, internalreportguid});
    // An unknown report leaves profileguid and the fields below as they were.
    if (rows.isEmpty())
        return;
    profileguid = profile;
    QVariantList row = rows.first();
    // Values are taken off the front, so the members must stand in the order of the SELECT list:
    // StartWeekDay, the fourth, goes to WeekStartDay.
    IsCustom = row.takeFirst().toBool();
    for (QString *text :
         {&ProfileName, &ReportName, &WeekStartDay, &Language, &CharacterSet, &ServerUrl, &ServerHost})
        *text = row.takeFirst().toString();
}

void Meta::ReadColumnRecords(const QString &control, const QString &profile)
{
    const Database::Rows rows = DBTools::getRecordSet(
        control,
        u"SELECT ColumnGUID, dbFieldName, FieldType, LocalizedString, DrillDownGuid, DataType, DataSubType, "
        "DataFormat, Accumulation, FieldTypeCount, ColumnExportIndex, Decimals, okToSum FROM "
        "ReportColumnMeta "
        "WHERE ProfileGUID = ? AND ReportGUID = ? ORDER BY ColumnExportIndex"_s,
        {profile, internalreportguid});
    // Old columns give way only if the store has some. Clearing empties the list without deleting
    // the objects in it.
    if (!rows.isEmpty())
        m_columns.clear();
    // Each row is a copy to take from: nine texts, three numbers and a truth value, in the order
    // of the query. The sorting by ColumnExportIndex sets the positions that getColumn counts by.
    for (QVariantList row : rows) {
        Meta_Column &column = *m_columns.emplace_back(new Meta_Column(this));
        for (QString *text : {&column.ColumnGuid, &column.DBFieldName, &column.FieldType,
                              &column.LocalizedName, &column.DrilldownGUID, &column.DataType,
                              &column.DataSubType, &column.DataFormat, &column.Accumulation})
            *text = row.takeFirst().toString();
        for (int *number : {&column.FieldTypeCount, &column.ColumnExportIndex, &column.Decimals})
            *number = row.takeFirst().toInt();
        column.OkToSum = row.takeFirst().toBool();
    }
}
