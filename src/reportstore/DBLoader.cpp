#include "reportstore/DBLoader.h"

#include "platform/DateValue.h"
#include "platform/Localisation.h"
#include "platform/Profile.h"
#include "platform/TextFunctions.h"
#include "reportstore/CommonFunctions.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"
#include "reportstore/FileFunctions.h"
#include "reportstore/LinkedTables.h"
#include "reportstore/Meta.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace {
qint64 getProfileID(Database &database, const QString &guid)
{
    return database.Value(u"SELECT ProfileID FROM Control_Profile WHERE ProfileGUID = ?"_s, {guid})
        .toLongLong();
}

qint64 LoadProfile(Database &database, const Meta &meta)
{
    if (const qint64 id = getProfileID(database, meta.profileguid)) {
        database.Execute(
            u"UPDATE Control_Profile SET ProfileDescription = ?, StartWeekDay = ? WHERE ProfileID = ?"_s,
            {meta.ProfileName, meta.WeekStartDay, id});
        return id;
    }
    return database.Insert(u"Control_Profile"_s,
                           {{"ProfileGUID", meta.profileguid},
                            {"ProfileDescription", meta.ProfileName},
                            {"StartWeekDay", meta.WeekStartDay},
                            {"ServerHostName", meta.ServerHost},
                            {"ServerURL", meta.ServerUrl}});
}

qint64 LoadReport(Database &database, const Meta &meta, qint64 profileId)
{
    if (const qint64 id = DBLoader::getReportID(database, {meta.profileguid, meta.internalreportguid})) {
        database.Execute(u"UPDATE Control_Report SET ReportName = ? WHERE ReportID = ?"_s,
                         {meta.ReportName, id});
        return id;
    }
    return database.Insert(u"Control_Report"_s,
                           {{"ReportGUID", meta.internalreportguid},
                            {"ProfileID", profileId},
                            {"ReportName", meta.ReportName},
                            {"isCustom", meta.IsCustom},
                            {"Language", meta.Language},
                            {"CharacterSet", meta.CharacterSet}});
}

void CreateColumnsForReport(Database &database, const Meta &meta, qint64 reportId)
{
    for (const Meta_Column *column : meta.Columns())
        database.Insert(u"Control_Column"_s,
                        {{"ReportID", reportId},
                         {"ColumnGUID", column->ColumnGuid},
                         {"dbFieldName", column->DBFieldName},
                         {"FieldType", column->FieldType},
                         {"FieldTypeCount", column->FieldTypeCount},
                         {"LocalizedString", column->LocalizedName},
                         {"ColumnExportIndex", column->ColumnExportIndex},
                         {"DrillDownGuid", column->DrilldownGUID},
                         {"DataType", column->DataType},
                         {"DataSubType", column->DataSubType},
                         {"DataFormat", column->DataFormat},
                         {"Decimals", column->Decimals},
                         {"Accumulation", column->Accumulation},
                         {"okToSum", column->OkToSum},
                         {"SortOrder", column->SortOrder}});
}
} // namespace

namespace DBLoader {

qint64 getReportID(Database &database, const ReportKey &report)
{
    return database
        .Value(u"SELECT ReportID FROM Control_Report JOIN Control_Profile USING (ProfileID) "
               "WHERE ProfileGUID = ? AND ReportGUID = ?"_s,
               {report.ProfileGuid, report.InternalReportGuid})
        .toLongLong();
}

void LoadBaseMeta(const QString &path, const Meta &meta)
{
    Database database(path);
    database.Transaction([&] {
        const qint64 reportId = LoadReport(database, meta, LoadProfile(database, meta));
        if (database.Value(u"SELECT 1 FROM Control_Column WHERE ReportID = ?"_s, {reportId}).isNull())
            CreateColumnsForReport(database, meta, reportId);
    });
}

void LoadStats(Database &database, const Meta &meta, const Meta_Table &table)
{
    const QString now = FieldValues::StoredMoment(Dates::ToDateTime(Dates::Now()));
    database.Insert(
        u"Control_ExportStats"_s,
        {{"ReportID", getReportID(database, {meta.profileguid, meta.internalreportguid})},
         {"PeriodType", table.PeriodType},
         {"PeriodStartDate", FieldValues::StoredDate(table.StartDate)},
         {"PeriodEndDate", table.EndDate.isValid() ? FieldValues::StoredDate(table.EndDate) : QVariant()},
         {"Watermark", now},
         {"LastExportTime", now},
         {"isBucketFull", table.IsBucketFull},
         {"isExpressData", table.IsExpressData},
         {"hasDataInBucket", table.LineCount > 0},
         {"availableNumTableItems", table.AvailableNumTableItems},
         {"cfgNumTableItems", table.CfgNumTableItems},
         {"AvailableNumTableItems_Dim2", table.AvailableNumTableItems_Dim2},
         {"cfgNumTableItems_Dim2", table.CfgNumTableItems_Dim2},
         {"DateRange", meta.TimePeriod},
         {"RunTime", table.RunTime}});
}

void LoadHelp(Database &data, const QString &file, int codePage)
{
    if (!QFile::exists(file))
        return;
    data.Execute(u"DELETE FROM LL_Help"_s);
    data.Insert(u"LL_Help"_s,
                {{"HelpText", Localisation::BytesToText(FileFunctions::GetFile(file), codePage)}});
}

void LoadConfig(Database &data, const QString &file)
{
    if (!QFile::exists(file))
        return;
    const Profile settings(file, Localisation::Ansi);
    data.Execute(u"DELETE FROM LL_ReportConfig"_s);
    for (const QString &section : {u"main"_s, CommonFunctions::ExportSection}) {
        const auto insert = [&](const QString &key, const QString &value) {
            data.Insert(u"LL_ReportConfig"_s, {{"Section", section}, {"Key", key}, {"Value", value}});
        };
        insert(u'[' + section + u']', {});
        for (const QString &key : settings.Keys(section)) {
            const QString value = settings.Get(section, key);
            // Whoever reads the reports need not learn the server's password.
            if (!key.isEmpty() && !value.isEmpty() && !TextFunctions::SameText(key, u"password"))
                insert(key, value);
        }
    }
}

void DeleteReportReferences(const QString &store, const ReportKey &report, Error &error)
{
    const QString link = DBTools::getLinkTableName(store, report);
    DBTools::deleteDataMDB(store, report, error);
    Database control(DBTools::getControlDBFullPath(store));
    control.Transaction([&] {
        LinkedTables::DeleteLinkTable(control, link);
        const qint64 reportId = getReportID(control, report);
        for (const auto *table :
             {u"Control_ExportStats", u"Control_Column", u"Control_dbDataFile", u"Control_Report"})
            control.Execute(u"DELETE FROM %1 WHERE ReportID = ?"_s.arg(table), {reportId});
        control.Execute(u"DELETE FROM Control_Profile "
                        "WHERE ProfileGUID = ? AND ProfileID NOT IN (SELECT ProfileID FROM Control_Report)"_s,
                        {report.ProfileGuid});
    });
    Failures::LogDone(error, Error::Completed,
                      u"Report references deleted from Master Database - reportguid=%1; profileguid=%2"_s.arg(
                          report.InternalReportGuid, report.ProfileGuid),
                      u"DeleteReportReferences (DBLoader)"_s);
}

} // namespace DBLoader
