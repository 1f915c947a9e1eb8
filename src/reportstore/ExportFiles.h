#pragma once

#include <QString>

/// The files of one export in a store's results folder.
class ExportFiles {
public:
    ExportFiles(const QString &store, const QString &profileGuid, const QString &serverReportGuid);

    QString Config() const;
    QString Metadata() const;
    QString Help() const;
    QString Data(int bucket) const;
    QString Pattern() const;
    /// Those that can be deleted.
    void Delete() const;

private:
    QString Path(const QString &ending) const;

    QString m_store;
    QString m_stem;
};
