/*
 * Parses a row mark and tells the depth of its dimension.
 */
#include "reportstore/Meta_Row.h"

#include "reportstore/Failures.h"
#include "reportstore/FieldValues.h"

using namespace Qt::StringLiterals;

void Meta_Row::Add(const QString &strProperties)
{
    const QStringList fields = strProperties.split(u',');
    if (fields.size() < 2)
        Failures::Raise(ErrorNumber::OutOfRange, u"Not a row mark: \"%1\""_s.arg(strProperties));
    Dimension = fields[0].toUpper() == "ALL"_L1 ? u"D0"_s : fields[0];

    const std::pair<int, DataRowType> byPrecedence[] = {
        {2, Subtotal}, {4, Total}, {3, Other}, {5, Unknown}, {1, Header}};
    for (const auto &[field, type] : byPrecedence) {
        // The first filled field in this order decides: with fields 2 and 4 both filled, the row
        // is a Subtotal. A line of fewer than six fields can only be a Header, which also keeps
        // fields[5] in range.
        if ((type == Header || fields.size() >= 6) && !fields[field].isEmpty()) {
            RowType = type;
            RowNumber = FieldValues::ToInteger(fields[field]);
            return;
        }
    }
}

int Meta_Row::Depth() const
{
    return FieldValues::ToInteger(QString(Dimension).remove(u'D'));
}
