#pragma once

#include "reportstore/Database.h"
#include "reportstore/Schema.h"

class EDMeta;
class EDMeta_Column;
class TextTable;

/// Moves the rows of a user's delimited files into the table of their definition.
class ExternalLoad {
public:
    ExternalLoad(const QString &path, const EDMeta &definition);

    /// All files in one transaction: the first failure ends it, and nothing is changed.
    void ProcessMultipleRawEDData(const QStringList &files);

private:
    struct Column {
        const EDMeta_Column *Definition;
        Schema::Kind Kind;
    };

    QStringList Description() const;
    void ProcessRawEDData(const QString &file);
    void ReadRows(const QString &file);
    bool LacksValue(const TextTable &rows) const;
    /// Null for a text that is no value of the column.
    static QVariant ValueOf(const Column &column, const TextTable &rows);

    const EDMeta &m_definition;
    Database m_database;
    QString m_table;
    QList<Column> m_columns;
    QStringList m_fields;
    QStringList m_keys;
};
