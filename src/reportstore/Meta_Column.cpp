/*
 * Turns one comma-separated line of column metadata into the properties of a column, with dates
 * reduced to a single type.
 */
#include "reportstore/Meta_Column.h"

#include "platform/TextFunctions.h"
#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"
#include "reportstore/FileFunctions.h"

using namespace Qt::StringLiterals;
using TextFunctions::SameText;

void Meta_Column::Add(const QString &strProperties, QObject *oError)
{
    const QStringList fields = FileFunctions::getCsvFieldsArray(strProperties);
    // Positions count from 1, and one past the end gives an empty string: on a line of 17 fields,
    // field(19) is empty and the column is not dynamic.
    const auto field = [&](int position) { return fields.value(position - 1); };
    if (fields.size() < 17) {
        Error &error = Failures::RecordOf(oError);
        error.buildError(ErrorConstants::ColumnsNotDefined,
                         u"metadata column line split low field count=%1 for=[%2]."_s.arg(
                             QString::number(fields.size()), strProperties));
        error.LogError(Error::Failure);
        return;
    }
    IsDynamic = field(19) == "1"_L1;
    if (IsDynamic)
        return;

    FieldType = field(1).contains(u'D') ? u"D"_s : u"M"_s;
    // A first field of "D3" gives type "D" and count 3; the letter has to go before the rest is
    // read as a number.
    FieldTypeCount = FieldValues::ToInteger(field(1).remove(FieldType));
    ColumnExportIndex = FieldValues::ToInteger(field(2));
    ColumnGuid = field(4);
    DrilldownGUID = field(5);
    LocalizedName = field(6);
    // A time interval counts as a date only in a dimension; a measure keeps it as its type.
    const bool isDate =
        SameText(field(8), u"DateTime") || (FieldType == "D"_L1 && SameText(field(8), u"TimeInterval"));
    DataType = isDate ? u"DateString"_s : field(8);
    DataSubType = isDate ? QString() : field(9);
    DataFormat = isDate ? QString() : field(10);
    Decimals = field(11).toInt();
    Accumulation = field(13);
    if (fields.size() >= 18) {
        SortOrder = field(17).toInt();
        OkToSum = field(18) == "1"_L1;
    }
}
