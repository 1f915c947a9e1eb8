#pragma once

#include <QObject>

/// A column of an exported report: a dimension or a measure.
class Q_DECL_EXPORT Meta_Column : public QObject {
    Q_OBJECT
    Q_PROPERTY(int ColumnExportIndex MEMBER ColumnExportIndex)
    Q_PROPERTY(QString ColumnGuid MEMBER ColumnGuid)
    Q_PROPERTY(QString DrilldownGUID MEMBER DrilldownGUID)
    Q_PROPERTY(QString LocalizedName MEMBER LocalizedName)
    Q_PROPERTY(QString FieldType MEMBER FieldType)
    Q_PROPERTY(int FieldTypeCount MEMBER FieldTypeCount)
    Q_PROPERTY(QString DataType MEMBER DataType)
    Q_PROPERTY(QString DataSubType MEMBER DataSubType)
    Q_PROPERTY(QString DataFormat MEMBER DataFormat)
    Q_PROPERTY(int Decimals MEMBER Decimals)
    Q_PROPERTY(QString Accumulation MEMBER Accumulation)
    Q_PROPERTY(QString DBFieldName MEMBER DBFieldName)
    Q_PROPERTY(bool OkToSum MEMBER OkToSum)
    Q_PROPERTY(int SortOrder MEMBER SortOrder)
    Q_PROPERTY(bool IsDynamic MEMBER IsDynamic)
public:
    using QObject::QObject;

    int ColumnExportIndex = 0; ///< its position in the data files, from 1
    QString ColumnGuid;
    QString DrilldownGUID;
    QString LocalizedName;
    QString FieldType; ///< "D" or "M"
    int FieldTypeCount = 0; ///< its number among those of that type
    QString DataType;
    QString DataSubType;
    QString DataFormat;
    int Decimals = 0;
    QString Accumulation;
    QString DBFieldName;
    bool OkToSum = false;
    int SortOrder = 0;
    bool IsDynamic = false; ///< such a column is not stored

    /// Reads a line of the meta file. oError is an Error.
    Q_INVOKABLE void Add(const QString &strProperties, QObject *oError);
};
