#pragma once

#include "reportstore/ErrorOwner.h"
#include "reportstore/Meta_Column.h"
#include "reportstore/Meta_Table.h"

#include <QVariant>

/// What an export says about itself: profile, report, tables and columns. It owns them.
class Q_DECL_EXPORT Meta : public ErrorOwner {
    Q_OBJECT
    Q_PROPERTY(bool StatusCode MEMBER StatusCode CONSTANT)
    Q_PROPERTY(bool ExcelExecutingInScheduler MEMBER ExcelExecutingInScheduler CONSTANT)
    Q_PROPERTY(QString Language MEMBER Language CONSTANT)
    Q_PROPERTY(QString CharacterSet MEMBER CharacterSet CONSTANT)
    Q_PROPERTY(QString profileguid MEMBER profileguid CONSTANT)
    Q_PROPERTY(QString ProfileName MEMBER ProfileName CONSTANT)
    Q_PROPERTY(QString internalreportguid MEMBER internalreportguid CONSTANT)
    Q_PROPERTY(QString LrcReportGuid MEMBER LrcReportGuid CONSTANT)
    Q_PROPERTY(QString ReportName MEMBER ReportName CONSTANT)
    Q_PROPERTY(bool IsCustom MEMBER IsCustom CONSTANT)
    Q_PROPERTY(QString ServerUrl MEMBER ServerUrl CONSTANT)
    Q_PROPERTY(QString ServerHost MEMBER ServerHost CONSTANT)
    Q_PROPERTY(QString WeekStartDay MEMBER WeekStartDay CONSTANT)
    Q_PROPERTY(QString TimePeriod MEMBER TimePeriod CONSTANT)
    Q_PROPERTY(Meta_Table *TableMeta READ TableMeta)
public:
    bool StatusCode = false; ///< the export failed
    bool ExcelExecutingInScheduler = false;
    QString Language;
    QString CharacterSet;
    QString profileguid;
    QString ProfileName;
    QString internalreportguid;
    QString LrcReportGuid;
    QString ReportName;
    bool IsCustom = false;
    QString ServerUrl;
    QString ServerHost;
    QString WeekStartDay;
    QString TimePeriod;

    /// The first table; null without one.
    Meta_Table *TableMeta() const { return m_tables.value(0); }
    /// By position from 1, as a number or as its text.
    Q_INVOKABLE Meta_Column *getColumn(const QVariant &index) const;
    Q_INVOKABLE int getColumnCount() const { return int(m_columns.size()); }
    Q_INVOKABLE Meta_Table *getMetaTable(const QVariant &index) const;
    Q_INVOKABLE int getMetaTableCount() const { return int(m_tables.size()); }
    const QList<Meta_Column *> &Columns() const { return m_columns; }
    const QList<Meta_Table *> &Tables() const { return m_tables; }

    /// Takes the report and its columns as the store has them, if it has. oError is an Error.
    Q_INVOKABLE void LoadMetaDataFromDB(const QString &datastoreloc, const QString &profileguid,
                                        const QString &LrcReportGuid, QObject *oError);
    /// For a new object.
    Q_INVOKABLE void setMetaDataFromMetaFile(const QString &metaFilLoc);

private:
    class FileReader;
    void ReadReportRecord(const QString &control, const QString &profile);
    void ReadColumnRecords(const QString &control, const QString &profile);

    QList<Meta_Table *> m_tables;
    QList<Meta_Column *> m_columns;
};
