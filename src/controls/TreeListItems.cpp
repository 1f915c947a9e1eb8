/*
 * Presents items with parents and children as flat rows for a Qt view. Items keep the index at
 * which they were added, while m_rows names the item on each visible row, so opening and closing a
 * branch moves only row entries. AddItem records the item and its key, then asks for a row; a
 * child of a closed branch gets none until SetDisplayItemExpansionState inserts it. Add a parent
 * before its children, because the child marks it as having some.
 */
#include "controls/TreeListItems.h"

int TreeListItems::ParentOf(int item) const
{
    const QString &key = m_items.at(item).ParentKey;
    return key.isEmpty() ? -1 : LookupItemIndex(key);
}

bool TreeListItems::IsChildOf(int item, int parent) const
{
    const QString &key = m_items.at(item).ParentKey;
    return !key.isEmpty() && key == m_items.at(parent).ItemKey;
}

void TreeListItems::AddItem(TreeListItem item)
{
    if (!item.ParentKey.isEmpty()) {
        m_hasChildItems = true;
        if (const int parent = LookupItemIndex(item.ParentKey); parent >= 0)
            m_items[parent].HasChildren = true;
    }
    // A ticked item needs a box, or data would not report its tick.
    item.CheckboxItem = item.CheckboxItem || item.Checked;
    // Count() is the new item's index only because the append comes later. A repeated key keeps
    // pointing to the item that had it first.
    if (!item.ItemKey.isEmpty() && !m_keys.contains(item.ItemKey))
        m_keys.insert(item.ItemKey, Count());
    m_items.append(item);
    AddItemToDisplayItemsIndex(Count() - 1);
}

void TreeListItems::Clear()
{
    beginResetModel();
    m_items.clear();
    m_keys.clear();
    m_rows.clear();
    m_hasChildItems = false;
    CurrentRow = 0; // the next first item is current without an event
    endResetModel();
}

/// Before the first root row with a greater text, and so behind the branch above it.
int TreeListItems::RowForRootItem(const QString &description) const
{
    int row = 0;
    // Child rows are passed over, so with rows A, a1, C a root B goes to row 2. Equal texts go
    // after those already there.
    while (row < DisplayCount() && !(IsRootRow(row) && m_items.at(m_rows.at(row)).Description > description))
        ++row;
    return row;
}

/// In the order of the texts below the parent's row; -1 while the branch is closed.
int TreeListItems::RowForChild(const TreeListItem &child) const
{
    const int parent = LookupItemIndex(child.ParentKey);
    const int parentRow = parent >= 0 && m_items.at(parent).Expanded ? RowOfItem(parent) : -1;
    if (parentRow < 0)
        return -1;
    int row = parentRow + 1;
    // The next root row ends the branch; without that test the child could slide into the
    // following one.
    while (row < DisplayCount() && !IsRootRow(row)
           && m_items.at(m_rows.at(row)).Description <= child.Description)
        ++row;
    return row;
}

void TreeListItems::AddItemToDisplayItemsIndex(int item)
{
    const TreeListItem &added = m_items.at(item);
    int row = added.ParentKey.isEmpty() ? RowForRootItem(added.Description) : RowForChild(added);
    if (row < 0)
        return;
    // A wished row counts only from 0 to DisplayCount(), which is the end; otherwise the sorted
    // row holds.
    if (added.Position >= 0 && added.Position <= DisplayCount())
        row = added.Position;
    beginInsertRows({}, row, row);
    m_rows.insert(row, item);
    endInsertRows();
}

void TreeListItems::RemoveChildRows(int row)
{
    int end = row + 1;
    while (end < DisplayCount() && IsChildOf(m_rows.at(end), m_rows.at(row)))
        ++end;
    if (end == row + 1)
        return;
    // For a branch on row 2 with children on 3 and 4, end is 5 and rows 3 to 4 go. The model must
    // be told before m_rows changes.
    beginRemoveRows({}, row + 1, end - 1);
    m_rows.remove(row + 1, end - row - 1);
    // A current child would vanish with its row, so the branch becomes current.
    if (CurrentRow > row && CurrentRow < end)
        CurrentRow = row;
    endRemoveRows();
}

void TreeListItems::SetDisplayItemExpansionState(int row)
{
    if (!IsRootRow(row))
        return;
    const int item = m_rows.at(row);
    // The item is noted, not its row: if B is current on row 1 and two children open above it, B
    // ends on row 3.
    const int current = ItemOnRow(CurrentRow);
    // Turned over first, because RowForChild refuses a row while the parent is closed.
    m_items[item].Expanded = !m_items.at(item).Expanded;
    if (m_items.at(item).Expanded) {
        for (int child = 0; child < Count(); ++child)
            if (IsChildOf(child, item))
                AddItemToDisplayItemsIndex(child);
    } else {
        RemoveChildRows(row);
    }
    // A current child that was just hidden has no row; CurrentRow then stays where RemoveChildRows
    // put it.
    if (const int currentRow = current >= 0 ? RowOfItem(current) : -1; currentRow >= 0)
        CurrentRow = currentRow;
}

void TreeListItems::SetAllExpanded(bool expanded)
{
    for (int item = 0; item < Count(); ++item) {
        if (m_items.at(item).Expanded == expanded)
            continue;
        const int row = m_items.at(item).HasChildren ? RowOfItem(item) : -1;
        if (row >= 0 && IsRootRow(row))
            SetDisplayItemExpansionState(row);
        else
            m_items[item].Expanded = expanded;
    }
}

void TreeListItems::SetChecked(int item, bool checked)
{
    m_items[item].Checked = checked;
    // A hidden item changes silently and shows its tick when its row is inserted.
    if (const int row = RowOfItem(item); row >= 0)
        emit dataChanged(index(row), index(row));
}

int TreeListItems::ToggleSelection(int row, bool unified)
{
    int item = m_rows.at(row);
    const int parent = unified ? ParentOf(item) : -1;
    if (parent >= 0)
        item = parent;
    else if (!m_items.at(item).CheckboxItem)
        return -1;
    SetChecked(item, !m_items.at(item).Checked);
    return item;
}

TreeListItems::ExpansionState TreeListItems::ListExpansionState() const
{
    int branches = 0;
    int expanded = 0;
    for (const TreeListItem &item : m_items) {
        // A bool adds 0 or 1, so three branches with one open give 3 and 1, hence Mixed.
        branches += item.HasChildren;
        expanded += item.HasChildren && item.Expanded;
    }
    if (branches == 0)
        return NoBranches;
    if (expanded == 0)
        return AllCollapsed;
    return expanded == branches ? AllExpanded : Mixed;
}

int TreeListItems::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : DisplayCount();
}

QVariant TreeListItems::data(const QModelIndex &index, int role) const
{
    const TreeListItem &item = m_items.at(m_rows.at(index.row()));
    if (role == Qt::DisplayRole)
        return item.Description;
    if (role == Qt::CheckStateRole && item.CheckboxItem)
        return item.Checked ? Qt::Checked : Qt::Unchecked;
    return {};
}

Qt::ItemFlags TreeListItems::flags(const QModelIndex &index) const
{
    const Qt::ItemFlags flags = QAbstractListModel::flags(index);
    return index.isValid() && m_items.at(m_rows.at(index.row())).CheckboxItem
        ? flags | Qt::ItemIsUserCheckable
        : flags;
}
