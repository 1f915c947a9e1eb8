#pragma once

#include <QStringList>

class EDMeta;
class Error;
class Meta;

/// Builds what is missing of a store. A database that exists is left alone.
namespace DBBuilder {
void buildNewDataMDB(const QString &store, const QString &baseName, const Meta &meta, Error &error);
void buildNewEDDataMDB(const QString &store, const EDMeta &definition, Error &error);
QString LinkNameOf(const QString &definitionBaseName);

QString CleanFieldName(QString caption);
/// The field names of a report's columns: no two alike, and none that every report has.
QStringList UniqueFieldNames(const QStringList &captions);
} // namespace DBBuilder

namespace DataStoreFunctions {
/// The folders, the control database and the definition database; then the links are repaired.
void CreateDataStoreObjects(const QString &store, Error &error);
} // namespace DataStoreFunctions
