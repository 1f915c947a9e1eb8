#pragma once

#include "reportstore/ErrorOwner.h"

/// Asks the log-analysis server whether a user may export reports.
class Q_DECL_EXPORT UserCheck : public VersionedObject {
    Q_OBJECT
    Q_PROPERTY(QObject *Error READ Error)
public:
    /// Null before the first check, as a clear record would say "yes".
    ::Error *Error() { return m_checked ? ErrorOwner::Error() : nullptr; }

    /// Leaves 0 when the user may, else the server's reason or why it could not be asked.
    Q_INVOKABLE void CheckLLUser(const QString &ServerUrl, const QString &UserName, const QString &Password,
                                 const QString &Account = {});

private:
    bool m_checked = false;
};
