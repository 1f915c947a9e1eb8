#include "reportstore/EDDataUpdater.h"

#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "reportstore/DBBuilder.h"
#include "reportstore/DBTools.h"
#include "reportstore/EDMeta.h"
#include "reportstore/ExternalLoad.h"
#include "reportstore/Failures.h"
#include "reportstore/FileFunctions.h"
#include "reportstore/LinkedTables.h"
#include "reportstore/ModuleDbSharedFunctions.h"
#include "reportstore/TextTable.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace ErrorConstants;
using namespace Failures;
using CommonProcs::GetFileName;
using CommonProcs::GetFolder;

namespace {
void CheckArguments(const QString &store, const QString &name)
{
    if (!CommonProcs::FolderExists(store))
        Fail(InvalidStore);
    if (name.isEmpty())
        Fail(InvalidDefinitionName);
}

void LoadDefinition(EDMeta &definition, const QString &store, const QString &name)
{
    const QString path = DBTools::getEDDBFullPath(store);
    if (!QFile::exists(path))
        Fail(NoDefinitions);
    definition.LoadMetaFromDefName(name, path, store);
    if (definition.Error()->errNum != 0)
        Fail(definition.Error()->errNum, definition.Error()->errDesc());
}

/// The database alone does not tell: a first load that failed leaves an empty one.
bool HasRows(const QString &path, const EDMeta &definition)
{
    return QFile::exists(path)
        && !DBTools::getRecordSet(path,
                                  u"SELECT 1 FROM %1 LIMIT 1"_s.arg(Database::Quoted(definition.DBTableName)))
                .isEmpty();
}

/// Copies the caller's files into the store, if there are any; the definition then names them.
void TakeRawFiles(const QString &store, const QString &source, EDMeta &definition)
{
    if (source.isEmpty())
        return;
    const QStringList files = FileFunctions::MatchingFiles(GetFolder(source), GetFileName(source));
    if (files.isEmpty()) // or what an earlier load has left would pass for it
        Fail(InvalidRawFile, u"ED file not found=[%1]"_s.arg(source));
    for (const QString &file : files) {
        FileFunctions::copyFile(file, DBTools::InStore(store, DBTools::LoadedFilesFolder, GetFileName(file)));
        definition.filename = GetFileName(source);
    }
}

QStringList WaitingFiles(const QString &store, const QString &name)
{
    if (name.isEmpty())
        Fail(InvalidRawFileName, u"zero length ED RawFileName."_s);
    DBTools::CheckPlainName(name, InvalidRawFileName);
    const QString folder = DBTools::InStore(store, DBTools::LoadedFilesFolder);
    QStringList files = FileFunctions::MatchingFiles(folder, name);
    files.removeIf([](const QString &file) { return GetFileName(file) == TextTable::SchemaFile; });
    if (files.isEmpty())
        Fail(InvalidRawFile, u"ED file not found=[%1/%2]"_s.arg(folder, name));
    return files;
}

void Load(const QString &store, const QString &name, const QString &source, Error &error)
{
    if (!QFile::exists(DBTools::getEDDBFullPath(store))) {
        DataStoreFunctions::CreateDataStoreObjects(store, error);
        Fail(NoDefinitions);
    }
    EDMeta definition;
    LoadDefinition(definition, store, name);
    const QString path = DBTools::getEDDataDBPath(store, definition);
    if (definition.updateType == EDMeta::none && HasRows(path, definition))
        Fail(NotUpdateable);
    TakeRawFiles(store, source, definition);
    const QStringList files = WaitingFiles(store, definition.filename);
    if (!TextFunctions::SameText(definition.DBFileType, u"mdb"))
        Fail(InvalidDataDB);
    DBBuilder::buildNewEDDataMDB(store, definition, error);
    ExternalLoad(path, definition).ProcessMultipleRawEDData(files);
    if (!definition.filename.contains(u'*'))
        QFile::remove(files.first());
}

void Delete(const QString &store, const QString &name)
{
    EDMeta definition;
    LoadDefinition(definition, store, name);
    const QString path = DBTools::getEDDataDBPath(store, definition);
    if (QFile::exists(path))
        DBTools::DeleteDatabase(path);
    QDir().rmdir(GetFolder(path)); // if it is empty

    Database definitions(DBTools::getEDDBFullPath(store));
    definitions.Transaction([&] {
        for (const auto *table : {u"ED_Columns", u"ED_Definitions"})
            definitions.Execute(u"DELETE FROM %1 WHERE EdDefinitionId = ?"_s.arg(table),
                                {definition.edDefId});
    });
    // A link that stays is dropped by the next repair.
    Error ignored;
    Attempt(ignored, [&] {
        Database control(DBTools::getControlDBFullPath(store));
        LinkedTables::DeleteLinkTable(control, DBBuilder::LinkNameOf(definition.DBFileBaseName));
    });
}
} // namespace

void EDDataUpdater::DeleteEdDefinition(const QString &datastoreloc, const QString &EDDefName)
{
    const QString operation = u"EdDataUpdater.DeleteEdDefinition"_s;
    ::Error &error = BindError();
    const bool deleted = AttemptAndLog(error, operation, [&] {
        ModuleDbSharedFunctions::checkCallersSoftwareVersionSupported(CallerSoftwareVersion);
        CheckArguments(datastoreloc, EDDefName);
        Delete(datastoreloc, EDDefName);
    });
    if (deleted)
        LogDone(error, Error::Completed,
                u"EdDefDeleted - No Errors ( dataStore=%1, defName=%2)"_s.arg(datastoreloc, EDDefName),
                operation);
}

void EDDataUpdater::LoadEDData(const QString &datastoreloc, const QString &EDDefName,
                               const QString &strRawDataFileLoc)
{
    const QString operation = u"EdDataUpdater.LoadEDData"_s;
    ::Error &error = BindError();
    const bool loaded = AttemptAndLog(error, operation, [&] {
        ModuleDbSharedFunctions::PassStoreGate(CallerSoftwareVersion, datastoreloc);
        CheckArguments(datastoreloc, EDDefName);
        Load(datastoreloc, EDDefName, strRawDataFileLoc, error);
    });
    if (loaded)
        LogDone(error, Error::Completed,
                u"EdDataLoaded - No Errors ( dataStore=%1, defName=%2, rawdatafile=%3)"_s.arg(
                    datastoreloc, EDDefName, strRawDataFileLoc),
                operation);
}
