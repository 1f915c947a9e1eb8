#pragma once

#include <QTreeView>

#include <optional>

/// What the list and the tree share: Qt shows rows of equal height, scrolls and paints;
/// which row is current and what a key or a press does is the subclass's business.
class RowView : public QTreeView {
    Q_OBJECT
public:
    explicit RowView(QWidget *parent);

    /// While off, nothing is painted. Hosts switch it off to fill a list.
    bool EnableRedraw() const { return m_enableRedraw; }
    void SetEnableRedraw(bool enable);

signals:
    void GotFocus();

protected:
    // Rows count from 0 here.

    int RowHeightPx() const;
    int FirstRow();
    int WholeVisibleRows() const;
    /// The row at a height of the viewport, also below the last one.
    int RowAt(int y);
    void ScrollTo(int firstRow);
    /// Where an arrow key or the like leads from that row (-1: none), perhaps beyond the last
    /// one; nothing for other keys.
    std::optional<int> RowForKey(int key, int row, int page) const;
    /// Scrolls as little as shows the whole row.
    void EnsureVisible(int row);
    /// The content is about to move; the first row is still the old one.
    virtual void AboutToScroll(int /*dx*/, int /*dy*/) { }
    /// The colours of the active, inactive or disabled control.
    QPalette Colors() const;
    /// The current row as a screen reader is to know it; nothing else asks Qt's current index.
    virtual QModelIndex CurrentModelIndex() const = 0;
    void TellCurrentRow();
    void TellTick() const;
    QSize CheckBoxSize() const;
    void DrawCheckBox(QPainter *painter, const QRect &box, bool checked) const;

    void changeEvent(QEvent *event) override;
    void contextMenuEvent(QContextMenuEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void scrollContentsBy(int dx, int dy) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    bool m_enableRedraw = true; ///< the list's own wish; Qt's flag also tells its window's
    int m_firstRow = 0;
    int m_wheel = 0; ///< turn of the wheel that was not worth a row yet
};
