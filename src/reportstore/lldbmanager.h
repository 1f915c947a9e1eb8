#pragma once

// The report data store: exported reports and users' own tables, kept in SQLite databases below one
// folder. Compile with Qt Core and PREFIX/include/rankora, and link with -llldbmanager; or load the
// library at run time, make objects with the function below and call their members by name.
//
// No application object is needed. A call blocks until it is done, and leaves its outcome in the
// object's Error. What has no number of the library's own, such as a folder that cannot be made or a
// value of the wrong type, is thrown as RunTimeError.

#include "platform/RunTimeError.h"
#include "reportstore/DataUpdater.h"
#include "reportstore/EDDataUpdater.h"
#include "reportstore/EDMeta.h"
#include "reportstore/LLAppTimer.h"
#include "reportstore/LLExporter.h"
#include "reportstore/LinkTables.h"
#include "reportstore/Meta.h"
#include "reportstore/UserCheck.h"

/// A new object, by the name of its class or by its class identifier; null for any other text.
/// The caller deletes it.
extern "C" Q_DECL_EXPORT QObject *lldbmanager_CreateObject(const char *nameOrIdentifier);
