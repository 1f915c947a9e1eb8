#pragma once

#include "reportstore/Error.h"

#include <QPointer>

/// An object whose calls leave their outcome in an error record.
class Q_DECL_EXPORT ErrorOwner : public QObject {
    Q_OBJECT
    Q_PROPERTY(QObject *Error READ Error)
public:
    /// The record that the last call was given, else the object's own.
    ::Error *Error() { return m_bound ? m_bound.data() : &m_own; }

protected:
    using QObject::QObject;
    /// Clears the caller's record, or the own one without it, for a call that begins.
    ::Error &BindError(QObject *record = nullptr);

private:
    ::Error m_own;
    QPointer<::Error> m_bound;
};

/// One that also knows its caller's version: "7.1a", "7.1b" or none.
class Q_DECL_EXPORT VersionedObject : public ErrorOwner {
    Q_OBJECT
    Q_PROPERTY(QString CallerSoftwareVersion MEMBER CallerSoftwareVersion)
public:
    QString CallerSoftwareVersion;

protected:
    using ErrorOwner::ErrorOwner;
};
