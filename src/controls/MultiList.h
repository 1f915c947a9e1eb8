#pragma once

#include "controls/RowView.h"

#include <QElapsedTimer>

class MultiListHeader;
class MultiListRows;
struct MultiListItem;

/// A list of several columns whose rows stand in the order of their compare strings, with
/// a check box before each row when wished. Rows and columns count from 1, row 0 is none;
/// lengths are in twips. The rows are ordered as they are added: to sort anew, the host
/// clears the list and adds them again.
///
/// Events come within the operation that causes them. A handler that changes a text
/// through its reference argument needs a direct connection, as ConnectHandler makes it.
class MultiList : public RowView {
    Q_OBJECT
public:
    explicit MultiList(QWidget *parent = nullptr);

    // Columns

    enum ColumnFlags {
        Left = 0,
        Centred = 1,
        Right = 2,
        HeadTruncation = 4, ///< a text too wide loses its beginning
        Standard = 8, ///< left, and a text too wide ends in an ellipsis
    };
    /// Empties the list.
    void AddColumn(const QString &caption, int flags = Standard);
    void ClearColumns();
    int ColumnCount() const;
    double ColumnWidth(int column) const;
    void SetColumnWidth(int column, double twips);
    /// The column fits its texts, not its caption.
    bool ColumnAutosize(int column) const;
    void SetColumnAutosize(int column, bool autosize);
    /// Where the header shows the arrow; to be set with SortDescending by the host.
    int SortColumn() const { return m_sortColumn; }
    void SetSortColumn(int column);
    bool SortDescending() const;
    void SetSortDescending(bool descending);

    // Rows

    /// Adds a row at its place in the order, or at `position` if above 0. False when a row
    /// with the same compare string exists; NewIndex is then that row.
    bool AddItem(bool selectIfExists, int position, const QStringList &texts);
    /// In place of all rows, for a host that has sorted them itself. ItemAdded is not raised.
    void SetItems(const QList<QStringList> &rows);
    void RemoveItem(int row);
    /// Scrolls to the top, too.
    void Clear();
    int Count() const;
    int NewIndex() const { return m_newIndex; }
    /// The row with that compare string, 0 without one.
    int FindItem(const QString &compareString);

    int CurrentIndex() const { return m_currentIndex; }
    void SetCurrentIndex(int row);
    /// The compare string of the current row.
    QString Text();

    // One row. What lies outside the list reads as empty and is left alone.

    QString Item(int row, int column) const;
    void SetItem(int row, int column, const QString &text);
    int ItemData(int row) const;
    void SetItemData(int row, int data);
    /// The tick of the row's check box. Setting it raises no event.
    bool Selected(int row) const;
    void SetSelected(int row, bool selected);
    void SetCheckboxVisible(int row, bool visible);
    bool CheckboxVisible(int row) const;
    /// Colours as GlobalModule::ResolveColor takes them.
    void SetItemForeColor(int row, quint32 color);
    void SetItemBackColor(int row, quint32 color);
    /// With check boxes only; raises no event.
    void SelectAll() { SelectEvery(true); }
    void UnselectAll() { SelectEvery(false); }

    // Settings, all off at first

    bool AllowColumnResize() const { return m_allowColumnResize; }
    void SetAllowColumnResize(bool allow) { m_allowColumnResize = allow; }
    bool AllowColumnSort() const { return m_allowColumnSort; }
    void SetAllowColumnSort(bool allow);
    bool CheckBoxes() const { return m_checkBoxes; }
    /// To be set before rows are added: they take it as their CheckboxVisible.
    void SetCheckBoxes(bool checkBoxes);
    bool ShowHeader() const { return m_showHeader; }
    void SetShowHeader(bool show);
    /// Tool tips over the rows: the text of a cell too narrow for it, else the default text.
    void SetContentToolTips(bool on) { m_contentToolTips = on; }
    void SetToolTipDefaultText(const QString &text) { m_toolTipDefaultText = text; }

    // To place a control of the host over a row: top of the list + HeaderHeight
    // + (row - TopRow) * RowHeight

    int TopRow();
    int RowHeight() const;
    int HeaderHeight() const;
    /// The row at the height that a mouse event of the list tells; 0 over the header and
    /// below the last row.
    int IndexFromPosition(int y);

signals:
    void Click(); ///< another row is current, or none
    void DblClick();
    /// A handler that sets the key (Qt::Key) to 0 keeps it from the list.
    void KeyDown(int &key, Qt::KeyboardModifiers modifiers);
    /// Any button; the row under the pointer is current already.
    void MouseDown(Qt::MouseButton button, Qt::KeyboardModifiers modifiers, int x, int y);
    void MouseMove(Qt::MouseButtons buttons, Qt::KeyboardModifiers modifiers, int x, int y);
    void MouseUp(Qt::MouseButton button, Qt::KeyboardModifiers modifiers, int x, int y);
    void HeaderClick(int column);
    void BeforeSelectionChange(); ///< the old row is still current
    void ItemAdded(int row);
    void ItemRemoved();
    void Checked(int row); ///< the user changed the row's tick
    /// Texts count from 1. The compare string comes as the first of them.
    void GetCompareString(const QStringList &texts, QString &compareString);
    /// Before a cell is shown: the text, and the tool tip for a cell too narrow.
    void FormatData(int row, int column, QString &text, QString &contentToolTip);
    void ColumnResized(int column); ///< by the user
    void BeforeHScroll();
    void BeforeVScroll();

protected:
    void AboutToScroll(int dx, int dy) override;
    QModelIndex CurrentModelIndex() const override;
    void changeEvent(QEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void drawRow(QPainter *painter, const QStyleOptionViewItem &option,
                 const QModelIndex &index) const override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void showEvent(QShowEvent *event) override;
    bool viewportEvent(QEvent *event) override;

private:
    friend class MultiListHeader;

    MultiListItem NewItem(const QStringList &texts) const;
    void UpdateHeader();
    void ApplyColumnWidth(int column);
    void MeasureRow(int row);
    void FitColumns(int row);
    template <class Value> void ChangeRow(int row, Value MultiListItem::*member, Value value);
    void SelectEvery(bool selected);
    void ToggleSelection(int row);
    bool PressKey(int key);
    void TypeAhead(QChar character);
    int HeaderHeightPx() const;
    QRect CellRect(int column, const QRect &row) const;
    QString ToolTipAt(const QPoint &place);
    void RaiseMouse(void (MultiList::*event)(Qt::MouseButton, Qt::KeyboardModifiers, int, int),
                    const QWidget *source, const QMouseEvent &mouse);

    MultiListRows *m_rows;
    MultiListHeader *m_header = nullptr;
    int m_currentIndex = 0;
    int m_newIndex = 0;
    int m_sortColumn = 1;
    bool m_allowColumnResize = false;
    bool m_allowColumnSort = false;
    bool m_checkBoxes = false;
    bool m_showHeader = false;
    bool m_contentToolTips = false;
    bool m_wasShown = false;
    QString m_toolTipDefaultText;

    QString m_typeAheadText;
    int m_typeAheadIndex = 0;
    QElapsedTimer m_lastKey;
};
