#pragma once

#include "reportstore/ErrorOwner.h"

/// Loads a user's delimited files by a saved definition, and deletes definitions.
class Q_DECL_EXPORT EDDataUpdater : public VersionedObject {
    Q_OBJECT
public:
    /// With all its rows.
    Q_INVOKABLE void DeleteEdDefinition(const QString &datastoreloc, const QString &EDDefName);
    /// Loads that file, else the definition's own in temp/ED_RawData_Loaded. A failure changes no row.
    Q_INVOKABLE void LoadEDData(const QString &datastoreloc, const QString &EDDefName,
                                const QString &strRawDataFileLoc = {});
};
