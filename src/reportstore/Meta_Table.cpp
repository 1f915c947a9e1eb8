/*
 * Keeps the row marks of one table in the order they were added.
 */
#include "reportstore/Meta_Table.h"

#include "reportstore/Numbered.h"

#include <algorithm>

Meta_Row *Meta_Table::getRowData(const QString &rowIndex) const
{
    return Numbered(m_rows, rowIndex);
}

void Meta_Table::AddRow(const QString &strRowData)
{
    // The table is the Qt parent, so it deletes the mark even when Add fails before the append.
    auto *row = new Meta_Row(this);
    row->Add(strRowData);
    m_rows << row;
}

int Meta_Table::getDeepestDataRowDimension() const
{
    int deepest = 0;
    for (const Meta_Row *row : m_rows)
        deepest = std::max(deepest, row->Depth());
    return deepest;
}
