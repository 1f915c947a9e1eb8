#pragma once

#include "reportstore/ErrorOwner.h"

/// Finds the report exporter of the log-analysis product, and runs it.
class Q_DECL_EXPORT LLExporter : public ErrorOwner {
    Q_OBJECT
    Q_PROPERTY(QString RDELocation MEMBER RDELocation)
    Q_PROPERTY(QString RDERootLocation READ RDERootLocation)
    Q_PROPERTY(QString RDEVersion MEMBER RDEVersion)
public:
    QString RDELocation; ///< its start script; "0" when it was not found
    QString RDEVersion; ///< the major version, or why it will not do
    QString RDERootLocation() const;

    /// Only looks for it and checks its version.
    Q_INVOKABLE void init();
    /// 1 when the exporter has run, whatever it made of the request; else 0.
    Q_INVOKABLE int RunExport(const QString &cfgFilePath);

private:
    void setExporterLocation();
    void setExporterVersion();
};
