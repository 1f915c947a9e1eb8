#pragma once

#include "reportstore/ErrorOwner.h"

/// Points the links of a store that was moved or copied at its present folder. Both the check and the
/// repair forget a report whose database has gone from the store.
class Q_DECL_EXPORT LinkTables : public VersionedObject {
    Q_OBJECT
public:
    Q_INVOKABLE bool hasNeedForLinkTableRepair(const QString &curDataStoreRootPath);
    /// Leaves 423 when links can be repaired, 424 when one cannot.
    Q_INVOKABLE void dbVerifyLinkedTableEntries(const QString &curDataStoreRootPath);
    Q_INVOKABLE void dbRepairLinkedTableEntries(const QString &curDataStoreRootPath);

private:
    void privateDbRepairLinkedTableEntries(const QString &store, bool repair);
};
