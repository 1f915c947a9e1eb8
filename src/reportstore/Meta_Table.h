#pragma once

#include "reportstore/Meta_Row.h"

#include <QDateTime>

/// One table of an export, which holds one period: a bucket.
class Q_DECL_EXPORT Meta_Table : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString guid MEMBER guid)
    Q_PROPERTY(QString LocalizedString MEMBER LocalizedString)
    Q_PROPERTY(int LineCount MEMBER LineCount)
    Q_PROPERTY(int CfgNumTableItems MEMBER CfgNumTableItems)
    Q_PROPERTY(int AvailableNumTableItems MEMBER AvailableNumTableItems)
    Q_PROPERTY(int CfgNumTableItems_Dim2 MEMBER CfgNumTableItems_Dim2)
    Q_PROPERTY(int AvailableNumTableItems_Dim2 MEMBER AvailableNumTableItems_Dim2)
    Q_PROPERTY(QString PeriodType MEMBER PeriodType)
    Q_PROPERTY(bool IsBucketFull MEMBER IsBucketFull)
    Q_PROPERTY(bool IsExpressData MEMBER IsExpressData)
    Q_PROPERTY(bool IsEmpty MEMBER IsEmpty)
    Q_PROPERTY(QDateTime StartDate MEMBER StartDate)
    Q_PROPERTY(QDateTime EndDate MEMBER EndDate)
    Q_PROPERTY(QString RunTime MEMBER RunTime)
public:
    using QObject::QObject;

    QString guid;
    QString LocalizedString;
    int LineCount = 0;
    int CfgNumTableItems = 0;
    int AvailableNumTableItems = 0;
    int CfgNumTableItems_Dim2 = 0;
    int AvailableNumTableItems_Dim2 = 0;
    QString PeriodType;
    bool IsBucketFull = false;
    bool IsExpressData = false;
    bool IsEmpty = false; ///< such a bucket is not loaded, and its old rows stay
    QDateTime StartDate;
    QDateTime EndDate;
    QString RunTime; ///< tells the runs of a ranking mission on one day apart

    /// The marks have the keys "1", "2" and so on.
    Q_INVOKABLE Meta_Row *getRowData(const QString &rowIndex) const;
    Q_INVOKABLE int getCountRows() const { return int(m_rows.size()); }
    /// Meta reads the tables itself; this is there for the callers that name it.
    Q_INVOKABLE void setTableMeta(const QString & /*cfgFileStream*/, int /*linenumstart*/) { }
    Q_INVOKABLE void AddRow(const QString &strRowData);
    Q_INVOKABLE int getDeepestDataRowDimension() const;
    const QList<Meta_Row *> &Rows() const { return m_rows; }

private:
    QList<Meta_Row *> m_rows;
};
