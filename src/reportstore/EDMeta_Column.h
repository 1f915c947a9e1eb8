#pragma once

#include <QObject>

class Database;

/// A column of a user's own table.
class Q_DECL_EXPORT EDMeta_Column : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString CallerSoftwareVersion MEMBER CallerSoftwareVersion)
    Q_PROPERTY(int ColumnExportIndex MEMBER ColumnExportIndex)
    Q_PROPERTY(QString FieldDescription MEMBER FieldDescription)
    Q_PROPERTY(QString Caption MEMBER Caption)
    Q_PROPERTY(QString DefaultValue MEMBER DefaultValue)
    Q_PROPERTY(bool Required MEMBER Required)
    Q_PROPERTY(QString DataType MEMBER DataType)
    Q_PROPERTY(QString DataSubType MEMBER DataSubType)
    Q_PROPERTY(QString DataFormat MEMBER DataFormat)
    Q_PROPERTY(int Decimals MEMBER Decimals)
    Q_PROPERTY(QString Accumulation MEMBER Accumulation)
    Q_PROPERTY(QString DBFieldName MEMBER DBFieldName)
    Q_PROPERTY(bool OkToSum MEMBER OkToSum)
    Q_PROPERTY(bool isPartOfPrimaryKey MEMBER isPartOfPrimaryKey)
    Q_PROPERTY(QString Meta_csvDateFormat MEMBER Meta_csvDateFormat)
    Q_PROPERTY(QString FieldType MEMBER FieldType)
public:
    using QObject::QObject;

    QString CallerSoftwareVersion;
    int ColumnExportIndex = 0; ///< its position in the raw file, from 1
    QString FieldDescription;
    QString Caption;
    QString DefaultValue;
    bool Required = false; ///< rows that leave it empty are not loaded
    QString DataType; ///< NUMBER, BOOLEAN, DATETIME or TIMEINTERVAL; anything else is text
    QString DataSubType; ///< of a number: CURRENCY, DECIMAL or PERCENT; anything else is a whole one
    QString DataFormat;
    int Decimals = 0;
    QString Accumulation;
    QString DBFieldName;
    bool OkToSum = false;
    bool isPartOfPrimaryKey = false;
    QString Meta_csvDateFormat; ///< "yyyymmdd", "mmddyyyy" or "ddmmyyyy"
    QString FieldType;

    /// Takes 15 values joined by "###": field name, position, description, caption, default value,
    /// required, type, sub type, format, decimals, accumulation, ok to sum, field type, key, date format.
    Q_INVOKABLE void Add(const QString &strCols);
    /// Saves it, under a cleaned field name, in the definition database. oError is an Error.
    Q_INVOKABLE void dbSave(const QString &dbPath, int edDefId, QObject *oError);

private:
    friend class EDMeta;
    static QList<EDMeta_Column *> Load(Database &definitions, int edDefId, QObject *parent);
    void Take(const QStringList &values);
    void Save(Database &definitions, int edDefId);
};
