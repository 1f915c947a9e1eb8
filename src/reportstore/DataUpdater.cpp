#include "reportstore/DataUpdater.h"

#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"
#include "platform/TextFunctions.h"
#include "reportstore/CommonFunctions.h"
#include "reportstore/DBBuilder.h"
#include "reportstore/DBLoader.h"
#include "reportstore/Failures.h"
#include "reportstore/LLExporter.h"
#include "reportstore/Meta.h"
#include "reportstore/MetaFile.h"
#include "reportstore/ModuleDbSharedFunctions.h"
#include "reportstore/ReportLoad.h"
#include "reportstore/StatusLogs.h"

#include <QFile>

#include <algorithm>

using namespace Qt::StringLiterals;
using namespace CommonFunctions;
using namespace ErrorConstants;
using namespace Failures;

namespace {
const QString AllPeriods = u"*"_s;
const QString LoadError = u"LoadLLData Error: "_s;

QString MetaPathOf(const QString &config)
{
    return CleanPath(
        CommonProcs::GetFolder(config) + u'/'
        + CommonProcs::GetFileName(config).replace(u"cfg.ini"_s, u"meta.csv"_s, Qt::CaseInsensitive));
}

/// The meta file of an export that the exporter has finished without a failure.
MetaFile VerifiedMeta(const QString &path, LLAppTimer &timer)
{
    timer.StartTimer(u"LoadLLData: verify meta"_s);
    if (!CommonProcs::FileExists(path))
        Fail(MetaFileMissing, u"LoadLLData() meta file missing at [%1]"_s.arg(path));
    const MetaFile file(path);
    bool isNumber = false;
    const int status = file.Value(u"StatusCode").toInt(&isNumber);
    if (!isNumber)
        Fail(Unreadable, u"Invalid Meta File Exported"_s);
    // Callers take only numbers above 0 for failures.
    if (status != 0)
        Fail(status > 0 ? status : ExportFailed, file.Values(u"ErrorMessage").join(u',').trimmed());
    if (file.LacksLineEnd())
        Fail(MetaCorrupt);
    timer.StopTimer(u"meta: "_s + path, true);
    return file;
}

/// A store holds reports of at most one double-byte character set.
bool isCharSetCompatible(const QString &control, const QString &characterSet)
{
    if (!isDoubleByteCharSet(characterSet) || !QFile::exists(control))
        return true;
    return std::ranges::none_of(
        DBTools::getRecordSet(control,
                              u"SELECT DISTINCT CharacterSet FROM Control_Report WHERE CharacterSet <> ?"_s,
                              {characterSet}),
        [](const QVariantList &row) { return isDoubleByteCharSet(row[0].toString()); });
}

bool IsMissing(const QString &guid)
{
    return guid.isEmpty() || TextFunctions::SameText(guid, AbsentKey);
}

void CheckClearing(const QString &store, const ReportKey &report, const QString &periodType)
{
    if (report.ProfileGuid.isEmpty())
        Fail(MissingProfileGuid, u"ClearLLData() profileGuid is zero length string."_s);
    if (report.InternalReportGuid.isEmpty())
        Fail(MissingReportGuid, u"ClearLLData() ReportGuid is zero length string."_s);
    if (!CommonProcs::FolderExists(store))
        Fail(InvalidStore, u"ClearLLData() invalid path to datastore=[%1]"_s.arg(store));
    if (periodType != AllPeriods && !BucketFunctions::isValidPeriodType(periodType))
        Fail(InvalidBucketType, u"ClearLLData() not valid PeriodType=[%1]"_s.arg(periodType));
}
} // namespace

void DataUpdater::BuildMissingDataStoreObjects(const QString &store)
{
    ::Error &error = BindError();
    Attempt(error, [&] { DataStoreFunctions::CreateDataStoreObjects(store, error); });
}

void DataUpdater::UpdateLLData(QString store, QString &cfgFileName, QObject *oError)
{
    const QString operation = u"DataUpdater.UpdateLLData"_s;
    ::Error &error = BindError(oError);
    error.datastoreloc = store;
    LLAppTimer timer;
    const QString request = DBTools::InStore(store, DBTools::RequestsFolder, cfgFileName.trimmed());
    if (!AttemptAndLog(error, operation, [&] {
            Begin(u"UpdateLLData"_s, store, cfgFileName);
            PrepareRequest(request, timer);
        }))
        return;

    const ExportFiles results(store, profileguid, LrcReportGuid);
    results.Delete();
    LLExporter exporter;
    if (!Attempt(error, [&] {
            if (!exporter.RunExport(request))
                Fail(exporter.Error()->errNum, exporter.Error()->errDesc());
        }))
        return;
    if (!KeepsFiles())
        QFile::remove(request);

    cfgFileName = CommonProcs::GetFileName(results.Config());
    if (!AttemptAndLog(error, operation, [&] {
            VerifiedMeta(results.Metadata(), timer);
            if (!isValidConfigFile(results.Config(), true))
                Fail(
                    ExporterError,
                    u"UpdateLLData() RDE did not create a valid config file at [%1]"_s.arg(results.Config()));
        }))
        return;
    timer.Time(u"UpdateLLData: Load Data"_s, u"cfg: "_s + cfgFileName,
               [&] { LoadLLData(store, cfgFileName, &error); });

    const QString report =
        u" (%1; profileGuid: %2; reportGuid: %3 ) "_s.arg(store, profileguid, LrcReportGuid);
    const QString both = error.callingFunction + u'-' + operation;
    if (error.errNum == 0)
        return LogDone(error, Error::Completed, u"Update LL Data Successful"_s + report, both);
    error.setErrDesc(u"Update LL Data FAIL"_s + report + error.errDesc());
    LogFailure(error, both);
}

void DataUpdater::PrepareRequest(const QString &request, LLAppTimer &timer)
{
    const QString details = u"cfg: "_s + request;
    timer.Time(u"UpdateLLData: verify config"_s, details, [&] {
        if (!CommonProcs::FileExists(request) || !isValidConfigFile(request, false))
            Fail(MissingConfig, u"UpdateLLData() config file not found=[%1]"_s.arg(request));
    });
    timer.Time(u"UpdateLLData: clean cfg file before calling RDE"_s, details,
               [&] { CleanCfgFile_PreRDEProcess(request); });
    timer.Time(u"UpdateLLData: set values from cfg"_s, details, [&] { SetValuesFromConfig(request); });
    if (LrcReportGuid.isEmpty() || profileguid.isEmpty())
        Fail(InvalidConfig, u"UpdateLLData() config file [%1] missing guids"_s.arg(request));
}

/// The request names the report as the store does; the exporter needs the server's name for it.
void DataUpdater::CleanCfgFile_PreRDEProcess(const QString &request)
{
    const QString guid = GetKeyValue(request, ExportSection, u"report1"_s, {});
    // A request that is tried again has lost its prefix already.
    const bool isInternal = guid.mid(4, 2) == "LL"_L1;
    WriteNewKeyValue(request, ExportSection, u"report1"_s,
                     isInternal ? StripInternalReportGuidPrefix(guid) : guid);
}

void DataUpdater::LoadLLData(QString store, const QString &cfgFileName, QObject *oError)
{
    const QString operation = u"DataUpdater.LoadLLData"_s;
    ::Error &error = BindError(oError);
    LLAppTimer timer;
    const bool loaded = AttemptAndLog(error, operation, [&] {
        Begin(u"LoadLLData"_s, store, cfgFileName);
        CheckExport(DBTools::InStore(store, DBTools::ResultsFolder, cfgFileName.trimmed()), timer);
        timer.Time(u"LoadLLData: Build Data Store"_s, u"datastore loc: "_s + store,
                   [&] { DataStoreFunctions::CreateDataStoreObjects(store, error); });
        Meta meta;
        Describe(LoadError, [&] { ParseMeta(meta, timer); });
        EnterReport(meta, timer);
        Describe(LoadError, [&] {
            timer.Time(u"LoadLLData: Load Report Data"_s, u"DataStoreLoc: "_s + store,
                       [&] { ReportLoad(store, meta, m_exportType == "rkx"_L1).LoadDataForReport(); });
        });
    });
    if (!loaded)
        return;
    LogDone(error, Error::Completed, u"LLData Load Successful: %1; cfgFile: %2"_s.arg(store, cfgFileName),
            operation);
    if (KeepsFiles())
        return;
    const ExportFiles files(store, profileguid, LrcReportGuid);
    files.Delete();
    LogDone(error, Error::Completed, u"Delete files from temp folder: "_s + files.Pattern(), operation);
}

void DataUpdater::CheckExport(const QString &config, LLAppTimer &timer)
{
    const MetaFile metaFile = VerifiedMeta(MetaPathOf(config), timer);
    ModuleDbSharedFunctions::checkRdeSchemaVersionReadable(metaFile.Value(u"RdeSchemaVersion"));
    timer.Time(u"LoadLLData: verify config"_s, u"cfg: "_s + config, [&] {
        if (!isValidConfigFile(config, true))
            Fail(MissingConfig, u"LoadLLData() config file missing at [%1]"_s.arg(config));
    });
    timer.Time(u"LoadLLData: set config values"_s, u"cfg: "_s + config, [&] { SetValuesFromConfig(config); });

    const QString characterSet = metaFile.Value(u"CharacterSet");
    if (!isCharSetCompatible(DBTools::getControlDBFullPath(datastoreloc), characterSet))
        Fail(SecondDoubleByteLanguage,
             u"%1 [%2]"_s.arg(getErrorText(SecondDoubleByteLanguage), characterSet));
    if (IsMissing(profileguid) || IsMissing(LrcReportGuid))
        Fail(DataLoadFailed, u"Data Load Fail [%1]"_s.arg(MetaPathOf(config)));
    if (const QString path = ExportFiles(datastoreloc, profileguid, LrcReportGuid).Metadata();
        !QFile::exists(path))
        Fail(Unreadable, u"LoadLLData() not valid meta file at [%1]"_s.arg(path));
}

void DataUpdater::ParseMeta(Meta &meta, LLAppTimer &timer) const
{
    const QString path = ExportFiles(datastoreloc, profileguid, LrcReportGuid).Metadata();
    timer.Time(u"LoadLLData: Parse Meta"_s, u"meta: "_s + path, [&] {
        meta.setMetaDataFromMetaFile(path);
        if (meta.Error()->errNum != 0)
            Fail(meta.Error()->errNum, meta.Error()->errDesc());
        // A file that was cut between two sections reads well, but must not shape the report's table.
        if (meta.Tables().isEmpty() || meta.Columns().isEmpty() || IsMissing(meta.profileguid)
            || IsMissing(meta.LrcReportGuid))
            Fail(MetaCorrupt);
    });
}

/// Gives the report its records and its database.
void DataUpdater::EnterReport(const Meta &meta, LLAppTimer &timer)
{
    const QString details = u"meta: "_s + ExportFiles(datastoreloc, profileguid, LrcReportGuid).Metadata();
    timer.Time(u"LoadLLData: Update DB Meta (ControlDb)"_s, details,
               [&] { DBLoader::LoadBaseMeta(DBTools::getControlDBFullPath(datastoreloc), meta); });

    const QString wanted = isDoubleByteCharSet(meta.CharacterSet)
        ? DBTools::MungeDataFileName(meta.profileguid, meta.internalreportguid)
        : DBTools::MungeDataFileName(meta.ProfileName, meta.ReportName);
    const QString baseName = DBTools::CreateDBDataFileLink(
        datastoreloc, {meta.profileguid, meta.internalreportguid}, wanted, getDataMDBBaseName(meta));
    DBBuilder::buildNewDataMDB(datastoreloc, baseName, meta, *Error());

    timer.Time(u"LoadLLData: Update DB Meta (ReportDb)"_s, details,
               [&] { DBLoader::LoadBaseMeta(DBTools::DataDBPath(datastoreloc, baseName), meta); });
}

void DataUpdater::ClearAllLLData(const QString &profile, const QString &internalReport, const QString &store,
                                 QObject *oError)
{
    ClearLLData(profile, internalReport, store, AllPeriods, {}, {}, oError);
}

void DataUpdater::ClearLLData(const QString &profile, const QString &internalReport, const QString &store,
                              const QString &PeriodType, const QDateTime &StartDate, const QDateTime &,
                              QObject *oError)
{
    const QString operation = u"DataUpdater.ClearLLData"_s;
    ::Error &error = BindError(oError);
    const ReportKey report{profile, internalReport};
    const bool all = PeriodType == AllPeriods;
    const auto passGate = [&] { ModuleDbSharedFunctions::PassStoreGate(CallerSoftwareVersion, store); };
    const auto clear = [&] {
        ReportData data(store, report);
        data.Change([&](Database &database) {
            if (all)
                data.ExecuteDataClearAll(database);
            else
                data.ExecuteDataClearForDateRange(database, {PeriodType, StartDate});
        });
    };
    if (!AttemptAndLog(error, operation, passGate)
        || !Attempt(error, [&] { CheckClearing(store, report, PeriodType); })
        || !AttemptAndLog(error, operation, clear))
        return;
    const QString period = u"; PeriodType: %1; startDate: %2"_s.arg(
        PeriodType, Dates::Format(Dates::FromDateTime(StartDate), u"General Date"_s));
    LogDone(error, Error::Completed,
            u"LL Data Clear Successful (%1;  profileGUID: %2 ReportGuid: %3%4) "_s.arg(
                store, profile, internalReport, all ? QString() : period),
            operation);
}

QString DataUpdater::Translate_LrcReportGuidToInternalReportGuid(const QString &guid) const
{
    return MakeInternalReportGuid(guid);
}

QString DataUpdater::Translate_InternalReportGuidToLrcReportGuid(const QString &guid) const
{
    return StripInternalReportGuidPrefix(guid);
}

void DataUpdater::Begin(const QString &operation, const QString &store, const QString &cfgFileName)
{
    ModuleDbSharedFunctions::PassStoreGate(CallerSoftwareVersion, store);
    if (store.isEmpty() || cfgFileName.isEmpty())
        Fail(InvalidStore,
             u"%1() Zero length DataStoreLoc=[%2] or cfgFileName=[%3]."_s.arg(operation, store, cfgFileName));
    datastoreloc = CommonProcs::StripTrailingBackslash(store);
    if (!CommonProcs::FolderExists(store))
        Fail(InvalidStore, u"%1() invalid path to datastore=[%2]"_s.arg(operation, store));
}

void DataUpdater::SetValuesFromConfig(const QString &file)
{
    profileguid = GetKeyValue(file, ExportSection, u"profile"_s);
    LrcReportGuid = GetKeyValue(file, ExportSection, u"report1"_s);
    internalreportguid = MakeInternalReportGuid(LrcReportGuid);
    m_exportType = GetKeyValue(file, ExportSection, u"exporttype"_s, u"lrc"_s);
}

bool DataUpdater::KeepsFiles()
{
    if (!m_debugMode)
        m_debugMode = StatusLogs::IsOn(u"debug"_s);
    return *m_debugMode;
}
