#pragma once

#include <QString>

class Database;

/// The versions of callers, exports and stores that this library serves. The checks fail for others.
namespace ModuleDbSharedFunctions {
void checkCallersSoftwareVersionSupported(const QString &version);
void checkRdeSchemaVersionReadable(const QString &version);
/// Checks the caller and the store, if there is one yet, and brings an older store up to date.
void PassStoreGate(const QString &callerVersion, const QString &store);
void UpdateDataStoreVersionRecord(Database &control);
} // namespace ModuleDbSharedFunctions
