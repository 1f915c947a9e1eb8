#pragma once

#include <QAbstractListModel>
#include <QHash>
#include <QIcon>

struct TreeListItem {
    QString Description = {};
    int Position = -1; ///< the row wished for; -1: in the order of the texts
    QString ItemKey = {}; ///< by which children name their parent
    QString ParentKey = {}; ///< empty for a root item
    bool CheckboxItem = false;
    bool Checked = false;
    bool Expanded = false;
    QIcon ItemIcon = {};
    bool HasChildren = false; ///< kept by the list
};

/// The items of a TreeList, in the order of adding, and the rows that show them. Items and
/// rows count from 0; -1 is none.
class TreeListItems : public QAbstractListModel {
    Q_OBJECT
public:
    using QAbstractListModel::QAbstractListModel;

    /// A row, not an item: when a row is inserted above, the current one is its neighbour.
    int CurrentRow = -1;

    int Count() const { return int(m_items.size()); }
    int DisplayCount() const { return int(m_rows.size()); }
    bool HasItem(int item) const { return item >= 0 && item < Count(); }
    const TreeListItem &Item(int item) const { return m_items.at(item); }
    bool HasChildItems() const { return m_hasChildItems; }
    int ItemOnRow(int row) const { return m_rows.value(row, -1); }
    int RowOfItem(int item) const { return int(m_rows.indexOf(item)); }
    int LookupItemIndex(const QString &itemKey) const { return m_keys.value(itemKey, -1); }
    /// Of a child item; -1 for a root item.
    int ParentOf(int item) const;

    void AddItem(TreeListItem item);
    void Clear();
    void SetChecked(int item, bool checked);
    /// Inverts the tick that belongs to the row, with `unified` a child's parent's. Answers
    /// the item that changed.
    int ToggleSelection(int row, bool unified);
    /// Opens or closes the branch of a root row.
    void SetDisplayItemExpansionState(int row);
    void SetAllExpanded(bool expanded);

    enum ExpansionState { Mixed = 1, AllExpanded = 2, AllCollapsed = 3, NoBranches = 4 };
    ExpansionState ListExpansionState() const;

    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;

private:
    bool IsRootRow(int row) const { return m_items.at(m_rows.at(row)).ParentKey.isEmpty(); }
    bool IsChildOf(int item, int parent) const;
    int RowForRootItem(const QString &description) const;
    int RowForChild(const TreeListItem &child) const;
    void AddItemToDisplayItemsIndex(int item);
    void RemoveChildRows(int row);

    QList<TreeListItem> m_items;
    QHash<QString, int> m_keys; ///< the first item of each key
    QList<int> m_rows; ///< the item that each row shows
    bool m_hasChildItems = false;
};
