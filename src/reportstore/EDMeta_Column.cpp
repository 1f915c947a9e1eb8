#include "reportstore/EDMeta_Column.h"

#include "reportstore/CommonFunctions.h"
#include "reportstore/DBBuilder.h"
#include "reportstore/Database.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"

#include <variant>

using namespace Qt::StringLiterals;

namespace {
using Column = EDMeta_Column;

/// The columns of ED_Columns, in the order of the text that Add takes.
const QList<std::pair<const char *, std::variant<QString Column::*, int Column::*, bool Column::*>>> Stored =
    {
        {"FieldName", &Column::DBFieldName},
        {"SourceColumnIndex", &Column::ColumnExportIndex},
        {"FieldDescription", &Column::FieldDescription},
        {"Caption", &Column::Caption},
        {"DefaultValue", &Column::DefaultValue},
        {"Required", &Column::Required},
        {"Meta_DataType", &Column::DataType},
        {"Meta_DataSubType", &Column::DataSubType},
        {"Meta_DataFormat", &Column::DataFormat},
        {"Meta_Decimals", &Column::Decimals},
        {"Meta_Accumulation", &Column::Accumulation},
        {"Meta_OkToSum", &Column::OkToSum},
        {"FieldType", &Column::FieldType},
        {"isPartOfPrimaryKey", &Column::isPartOfPrimaryKey},
        {"Meta_csvDateFormat", &Column::Meta_csvDateFormat},
};

void Assign(QString &member, const QString &text)
{
    member = text;
}

void Assign(int &member, const QString &text)
{
    member = FieldValues::ToInteger(text);
}

void Assign(bool &member, const QString &text)
{
    member = FieldValues::ToTruth(text);
}
} // namespace

void EDMeta_Column::Add(const QString &strCols)
{
    if (const QStringList values = strCols.split(u"###"_s); values.size() >= Stored.size())
        Take(values);
}

void EDMeta_Column::dbSave(const QString &dbPath, int edDefId, QObject *oError)
{
    Error &error = Failures::RecordOf(oError);
    error.clearErr();
    Failures::Attempt(error, [&] {
        Database definitions(CommonFunctions::CleanPath(dbPath));
        Save(definitions, edDefId);
    });
}

QList<EDMeta_Column *> EDMeta_Column::Load(Database &definitions, int edDefId, QObject *parent)
{
    QStringList names;
    for (const auto &field : Stored)
        names << QString::fromLatin1(field.first);
    const QString query = u"SELECT %1 FROM ED_Columns WHERE EdDefinitionId = ? ORDER BY SourceColumnIndex"_s;
    QList<EDMeta_Column *> columns;
    for (const QVariantList &row : definitions.Query(query.arg(Database::Quoted(names)), {edDefId}))
        columns.emplace_back(new EDMeta_Column(parent))->Take(QVariant(row).toStringList());
    return columns;
}

void EDMeta_Column::Take(const QStringList &values)
{
    for (qsizetype i = 0; i < Stored.size(); ++i)
        std::visit([&](auto member) { Assign(this->*member, values[i]); }, Stored[i].second);
}

void EDMeta_Column::Save(Database &definitions, int edDefId)
{
    const QString name = !DBFieldName.isEmpty() ? DBFieldName
        : !Caption.isEmpty()                    ? Caption
                                                : FieldDescription;
    // Cleaned, all names in another script would be the same.
    const bool leavesNothing =
        !name.isEmpty() && CommonFunctions::CleanGuid(name).isEmpty() && !name.contains(u'%');
    DBFieldName = leavesNothing ? u"Field%1"_s.arg(ColumnExportIndex) : DBBuilder::CleanFieldName(name);

    QList<std::pair<const char *, QVariant>> fields{{"EdDefinitionId", edDefId}};
    for (const auto &field : Stored)
        fields.append(
            {field.first, std::visit([&](auto member) { return QVariant(this->*member); }, field.second)});
    definitions.Insert(u"ED_Columns"_s, fields);
}
