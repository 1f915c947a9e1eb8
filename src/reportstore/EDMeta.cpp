#include "reportstore/EDMeta.h"

#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"
#include "reportstore/CommonFunctions.h"
#include "reportstore/DBBuilder.h"
#include "reportstore/DBTools.h"
#include "reportstore/Failures.h"
#include "reportstore/ModuleDbSharedFunctions.h"
#include "reportstore/Schema.h"

using namespace Qt::StringLiterals;
using namespace ErrorConstants;
using namespace Failures;

namespace {
/// Whether the definition's link would hide one of the store's own tables.
bool IsReserved(const QString &name)
{
    using namespace Schema;
    return QStringList{DefinitionColumns.Name, JoinDefinitions.Name, JoinColumns.Name, JoinKeyPairs.Name}
        .contains(DBBuilder::LinkNameOf(name), Qt::CaseInsensitive);
}
} // namespace

QString EDMeta::decimalSymbol() const
{
    return m_decimalSymbol.isEmpty() ? u"046"_s : m_decimalSymbol;
}

EDMeta_Column *EDMeta::EdColumn(const QString &index) const
{
    EDMeta_Column *column = m_columns.value(index);
    if (!column)
        Raise(ErrorNumber::InvalidCall, u"The definition has no column \"%1\"."_s.arg(index));
    return column;
}

QList<EDMeta_Column *> EDMeta::Columns() const
{
    QList<EDMeta_Column *> columns;
    for (int position = 1; position <= getColumnCount(); ++position)
        columns << EdColumn(QString::number(position));
    return columns;
}

void EDMeta::AddEdColumn(const QString &strIndex, QObject *edCol)
{
    auto *column = qobject_cast<EDMeta_Column *>(edCol);
    if (!column || m_columns.contains(strIndex))
        return Error()->buildError(column ? DuplicateColumnKey : InvalidColumn, {});
    column->setParent(this);
    m_columns.insert(strIndex, column);
}

void EDMeta::LoadMetaFromDefName(const QString &EDDefName, const QString &strDBPath,
                                 const QString &datastoreloc)
{
    ::Error &error = BindError();
    if (!AttemptAndLog(error, u"EDMeta.LoadMetaFromDefName"_s,
                       [&] { ModuleDbSharedFunctions::PassStoreGate(CallerSoftwareVersion, datastoreloc); }))
        return;
    Attempt(error, [&] {
        Database definitions(CommonFunctions::CleanPath(strDBPath));
        Load(definitions, EDDefName);
    });
}

void EDMeta::Load(Database &definitions, const QString &name)
{
    const Database::Rows rows = definitions.Query(
        u"SELECT EdDefinitionId, UpdateType, FileName, DBFileBaseName, DBFileType, DBTableName, "
        u"InputFileType, "
        "Delimiter, DecimalSymbol, Description, DBFolderName, isTextQualified, hasFileHeader "
        "FROM ED_Definitions WHERE DefName = ?"_s,
        {name});
    if (rows.isEmpty())
        Fail(InvalidDefinitionName);
    QVariantList row = rows.first();
    edDefId = row.takeFirst().toInt();
    updateType = Ed_updateType(row.takeFirst().toInt());
    for (QString *text : {&filename, &DBFileBaseName, &DBFileType, &DBTableName, &inputFileType, &delimiter,
                          &m_decimalSymbol, &description, &dbFolderName})
        *text = row.takeFirst().toString();
    for (bool *flag : {&isTextQualified, &hasFileHeader})
        *flag = CommonProcs::TextToBoolean(row.takeFirst().toString());

    const QList<EDMeta_Column *> columns = EDMeta_Column::Load(definitions, edDefId, this);
    if (columns.isEmpty())
        Fail(DefinitionWithoutColumns);
    for (EDMeta_Column *column : columns) {
        const QString key = QString::number(column->ColumnExportIndex);
        if (m_columns.contains(key))
            Raise(ErrorNumber::DuplicateKey, u"The definition has two columns \"%1\"."_s.arg(key));
        m_columns.insert(key, column);
    }
}

void EDMeta::SaveNewDefinition(const QString &datastoreloc)
{
    const QString operation = u"EDMeta.SaveNewDefinition"_s;
    ::Error &error = BindError();
    const bool saved = AttemptAndLog(error, operation, [&] {
        ModuleDbSharedFunctions::PassStoreGate(CallerSoftwareVersion, datastoreloc);
        if (!CommonProcs::FolderExists(datastoreloc))
            Fail(InvalidStore);
        Database definitions(DBTools::getEDDBFullPath(datastoreloc));
        definitions.Transaction([&] { Save(definitions); });
    });
    if (saved)
        LogDone(error, Error::Completed,
                u"New Ed Def Saved - No Errors ( dataStore=%1, defName=%2)"_s.arg(datastoreloc, DefName),
                operation);
}

void EDMeta::Save(Database &definitions)
{
    DefName = WantedName();
    if (DBTools::getDefIdForDefName(definitions, DefName) != 0)
        Fail(DuplicateDefinition);
    const QString folder = dbFolderName.isEmpty() ? DefName : dbFolderName;
    DBTools::CheckPlainName(DefName, InvalidDefinitionName);
    DBTools::CheckPlainName(folder, InvalidDefinitionName);
    if (IsReserved(DefName))
        Fail(InvalidDefinitionName);

    const int id = int(definitions.Insert(u"ED_Definitions"_s,
                                          {{"DefName", DefName},
                                           {"Description", description},
                                           {"DBFileBaseName", DefName},
                                           {"DBTableName", u"ExternalData"_s},
                                           {"DBFileType", u"MDB"_s},
                                           {"InputFileType", inputFileType},
                                           {"InputFileLocationType", inputFileLocationType},
                                           {"URL", Url},
                                           {"Path", path},
                                           {"FileName", filename},
                                           {"UserName", UserName},
                                           {"Password", Password},
                                           {"UpdateType", int(updateType)},
                                           {"Delimiter", delimiter},
                                           {"DecimalSymbol", decimalSymbol()},
                                           {"isTextQualified", TextFunctions::BooleanText(isTextQualified)},
                                           {"hasFileHeader", hasFileHeader},
                                           {"DBFolderName", folder}}));
    for (EDMeta_Column *column : Columns())
        column->Save(definitions, id);
    edDefId = id;
    dbFolderName = folder;
}

QString EDMeta::getUniqueDefName(const QString &strDBPath)
{
    QString name;
    Attempt(BindError(), [&] {
        if (DefName.isEmpty() && description.isEmpty())
            Fail(NothingToNameAfter);
        Database definitions(CommonFunctions::CleanPath(strDBPath));
        QString candidate = WantedName();
        for (int number = 1; IsReserved(candidate) || DBTools::getDefIdForDefName(definitions, candidate);
             ++number)
            candidate = WantedName() + u'_' + QString::number(number);
        name = candidate;
    });
    return name;
}

QString EDMeta::WantedName() const
{
    return DefName.isEmpty() ? DBBuilder::CleanFieldName(description) : DefName;
}
