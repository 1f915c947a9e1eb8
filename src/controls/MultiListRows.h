#pragma once

#include <QAbstractTableModel>
#include <QSharedPointer>

#include <vector>

struct MultiListColumn {
    QString Caption;
    double Width = 100; ///< pixels, with the fraction that a width in twips may leave
    int Flags = 8;
    bool AutoSize = false;
};

struct MultiListItem {
    QStringList Texts; ///< from index 1 on, as columns count; index 0 stays empty
    QList<int> TextWidths; ///< measured only in columns that size themselves
    int ItemData = 0;
    bool Selected = false;
    bool CheckboxVisible = false;
    quint32 ItemForeColor = 0x80000008; ///< window text
    quint32 ItemBackColor = 0x80000005; ///< window
};

/// The columns and rows of a MultiList, and the order of the rows. Rows and columns count
/// from 1; column 0 holds the check boxes.
class MultiListRows : public QAbstractTableModel {
    Q_OBJECT
public:
    using QAbstractTableModel::QAbstractTableModel;

    bool SortDescending = false;

    int Count() const { return int(m_items.size()); }
    int ColumnCount() const { return int(m_columns.size()) - 1; }
    bool HasRow(int row) const { return row >= 1 && row <= Count(); }
    bool HasColumn(int column) const { return column >= 1 && column <= ColumnCount(); }
    MultiListItem &Row(int row) { return *m_items[row - 1]; }
    const MultiListItem &Row(int row) const { return *m_items[row - 1]; }
    MultiListColumn &Column(int column) { return m_columns[column]; }

    void AddColumn(const MultiListColumn &column);
    void ClearColumns();
    void Insert(int row, const MultiListItem &item);
    void Remove(int row);
    void Clear();
    /// Tells the view that the row, or with 0 any row, looks different.
    void Changed(int row);

    struct Place {
        int Insert = 0; ///< 0 when an equal row exists
        int Existing = 0;
    };
    /// Where a row with this compare string goes: to the wished position, if above 0,
    /// else to its place in the order.
    Place FindListItem(const QString &compareString, int position = 0);
    /// What the row is sorted and found by.
    QString GetItemCompareString(const QStringList &texts);
    /// The first row from `start` on whose first column begins with the prefix; 0 without one.
    int NextPartialMatch(const QString &prefix, int start) const;
    /// The text as it is shown.
    QString CellText(int row, int column, QString &contentToolTip) const;

    int rowCount(const QModelIndex &parent = {}) const override;
    int columnCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex &index) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

signals:
    void GetCompareString(const QStringList &data, QString &compareString);
    void FormatData(int row, int column, QString &text, QString &contentToolTip) const;

private:
    QString RowText(int row) const;

    std::vector<MultiListColumn> m_columns{MultiListColumn{{}, 0, 8, false}};
    QList<QSharedPointer<MultiListItem>> m_items; ///< Qt moves these as one block to make room for a row
};
