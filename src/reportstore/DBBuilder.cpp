#include "reportstore/DBBuilder.h"

#include "reportstore/CommonFunctions.h"
#include "reportstore/DBTools.h"
#include "reportstore/EDMeta.h"
#include "reportstore/Failures.h"
#include "reportstore/FileFunctions.h"
#include "reportstore/LinkTables.h"
#include "reportstore/LinkedTables.h"
#include "reportstore/ModuleDbSharedFunctions.h"
#include "reportstore/Schema.h"

#include <QRegularExpression>
#include <QSet>

using namespace Qt::StringLiterals;
using Failures::LogDone;

namespace {
const QString Created = u"MDB created - no errors (%1)"_s;

[[noreturn]] void FailBuilding(Error &error, const QString &description, const QString &builder)
{
    error.buildError(ErrorConstants::BuildFailed, description);
    Failures::LogFailure(error, builder);
    Failures::Fail(ErrorConstants::BuildFailed, description);
}

/// For the databases whose failures are told as the builder's own.
bool Build(const QString &path, const QString &builder, Error &error,
           const std::function<void(Database &)> &fill)
{
    bool built = false;
    if (!Failures::Attempt(error, [&] { built = DBTools::CreateAccessDatabase(path, error, fill); }))
        FailBuilding(error, u"Create Control MDB FAIL: "_s + error.errDesc(), builder);
    return built;
}

template <class... Objects>
void CreateAll(Database &database, const QString &path, Error &error, const Objects &...objects)
{
    (Schema::Create(database, path, objects, error), ...);
}

/// A missing link is made also for an old database, whose builder may have been stopped before this step.
void Link(const QString &store, const LinkedTables::Link &link, bool isNew,
          const std::function<void(Database &)> &alsoInControl = {})
{
    const QString path = DBTools::getControlDBFullPath(store);
    Database control(path);
    if (!isNew && LinkedTables::Exists(control, link.Name))
        return;
    control.Transaction([&] {
        if (alsoInControl)
            alsoInControl(control);
        LinkedTables::CreateLinkTable(control, path, link);
    });
}

void CreateDataStoreDirectory(const QString &store, Error &error)
{
    using namespace DBTools;
    for (const QString &folder :
         {QString(), u"temp"_s, ResultsFolder, ExportsFolder, RequestsFolder, ExternalDataFolder,
          LoadedFilesFolder, ExternalDataFolder + u"/ImportData"_s, ExternalDataFolder + u"/Tools"_s}) {
        if (const QString path = InStore(store, folder); FileFunctions::CreateMissingFolders(path))
            LogDone(error, Error::Detail, u"Create Folder: "_s + path,
                    u"CreateDataStoreDirectory (DataStoreFunctions)"_s);
    }
}

const QString ControlBuilder = u"buildNewControlMDB (DBBuilder)"_s;

void buildNewControlMDB(const QString &store, Error &error)
{
    using namespace Schema;
    const QString path = DBTools::getControlDBFullPath(store);
    const bool built = Build(path, ControlBuilder, error, [&](Database &control) {
        CreateAll(control, path, error, Profiles, Reports, ExportStats, ReportColumns, DataFiles, Version);
        Failures::Describe(u"ERROR in LoadDataStoreVersionRecord: "_s,
                           [&] { ModuleDbSharedFunctions::UpdateDataStoreVersionRecord(control); });
        LogDone(error, Error::Detail, u"LoadDataStoreVersionRecord "_s, Version.Builder);
        CreateAll(control, path, error, GetDBLocation, ProfileReportStats, ProfileReportList, ReportMeta,
                  ReportColumnMeta, Links);
    });
    if (built)
        LogDone(error, Error::Completed, Created.arg(path), ControlBuilder);
}

void buildNewEDDefinitionMDB(const QString &store, Error &error)
{
    using namespace Schema;
    const QString path = DBTools::getEDDBFullPath(store);
    const bool built = DBTools::CreateAccessDatabase(path, error, [&](Database &database) {
        CreateAll(database, path, error, Definitions, DefinitionColumns);
    });
    Link(store, {DefinitionColumns.Name, path, DefinitionColumns.Name}, built, [&](Database &control) {
        CreateAll(control, DBTools::getControlDBFullPath(store), error, JoinDefinitions, JoinColumns,
                  JoinKeyPairs, ColumnsInJoinDefinition, JoinedColumnsInUse, JoinedColumnsNotInEDDefs);
    });
    if (built)
        LogDone(error, Error::Completed, Created.arg(path), u"buildNewEDDefinitionMDB (DBBuilder)"_s);
}
} // namespace

void DataStoreFunctions::CreateDataStoreObjects(const QString &store, Error &error)
{
    if (store.isEmpty())
        FailBuilding(error, u"Can not create control mdb - missing parameters"_s, ControlBuilder);
    CreateDataStoreDirectory(store, error);
    buildNewControlMDB(store, error);
    buildNewEDDefinitionMDB(store, error);
    // No load goes through a link, so one that is beyond repair stops none.
    LinkTables().dbRepairLinkedTableEntries(store);
}

namespace DBBuilder {

void buildNewDataMDB(const QString &store, const QString &baseName, const Meta &meta, Error &error)
{
    using namespace Schema;
    const QString builder = u"buildNewDataMDB (DBBuilder)"_s;
    if (baseName.isEmpty())
        FailBuilding(error, u"Can not create data mdb - missing parameters"_s, builder);
    const QString path = DBTools::DataDBPath(store, baseName);
    const bool built = Build(path, builder, error, [&](Database &database) {
        CreateAll(database, path, error, DataTableOf(meta), Help, ReportConfig, Profiles, Reports,
                  ExportStats, ReportColumns, ProfileReportStats);
    });
    Link(store, {CommonFunctions::getDataMDBBaseName(meta), path, Data.Name}, built);
    if (built)
        LogDone(error, Error::Completed, Created.arg(DBTools::InStore(store, DBTools::ExportsFolder)),
                builder);
}

void buildNewEDDataMDB(const QString &store, const EDMeta &definition, Error &error)
{
    const QString path = DBTools::getEDDataDBPath(store, definition);
    const bool built = DBTools::CreateAccessDatabase(path, error, [&](Database &database) {
        Schema::Create(database, path, Schema::DataTableOf(definition), error);
    });
    Link(store, {LinkNameOf(definition.DBFileBaseName), path, definition.DBTableName}, built);
    if (built)
        LogDone(error, Error::Completed, u"DataBase created - no errors (%1)"_s.arg(path),
                u"buildNewEDDataMDB (DBBuilder)"_s);
}

QString LinkNameOf(const QString &definitionBaseName)
{
    return u"ED_"_s + definitionBaseName;
}

QString CleanFieldName(QString caption)
{
    static const QRegularExpression others(u"[^a-zA-Z0-9]"_s);
    static const QRegularExpression ends(u"^_|_$"_s);
    static const QRegularExpression runs(u"__+"_s);
    caption.replace(u'%', u"Percent"_s).remove(u' ').replace(others, u"_"_s).truncate(60);
    return caption.remove(ends).replace(runs, u"_"_s);
}

QStringList UniqueFieldNames(const QStringList &captions)
{
    QSet<QString> taken{QString()};
    for (const Schema::Column &fixed : Schema::Data.Columns)
        taken << fixed.Name.toLower();
    QStringList names;
    for (const QString &caption : captions) {
        const QString base = CleanFieldName(caption);
        QString name = base;
        for (int number = 1; taken.contains(name.toLower()); ++number)
            name = base + u'_' + QString::number(number);
        taken << name.toLower();
        names << name;
    }
    return names;
}

} // namespace DBBuilder
