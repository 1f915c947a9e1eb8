#include "controls/RowView.h"

#include <QContextMenuEvent>
#include <QHeaderView>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QToolTip>
#include <QWheelEvent>

namespace {
/// Tells the view how tall its rows are; they are painted by the view itself.
class RowHeight : public QAbstractItemDelegate {
public:
    using QAbstractItemDelegate::QAbstractItemDelegate;

    void paint(QPainter *, const QStyleOptionViewItem &, const QModelIndex &) const override { }
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &) const override
    {
        return {0, option.fontMetrics.height() + 2};
    }
};
} // namespace

RowView::RowView(QWidget *parent)
    : QTreeView(parent)
{
    setItemDelegate(new RowHeight(this));
    setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    setRootIsDecorated(false);
    setItemsExpandable(false);
    setExpandsOnDoubleClick(false);
    setIndentation(0);
    setUniformRowHeights(true);
    setAutoScroll(false);
    setEditTriggers(NoEditTriggers);
    setSelectionMode(NoSelection);
    setVerticalScrollMode(ScrollPerItem);
    setHorizontalScrollMode(ScrollPerPixel);
    setAttribute(Qt::WA_InputMethodEnabled, false);
    header()->setStretchLastSection(false);
    header()->setMinimumSectionSize(0);
}

int RowView::RowHeightPx() const
{
    return fontMetrics().height() + 2;
}

int RowView::FirstRow()
{
    executeDelayedItemsLayout(); // until then the scroll range is that of the old rows
    return m_firstRow;
}

int RowView::WholeVisibleRows() const
{
    return viewport()->height() / RowHeightPx();
}

int RowView::RowAt(int y)
{
    return FirstRow() + y / RowHeightPx();
}

void RowView::ScrollTo(int firstRow)
{
    executeDelayedItemsLayout();
    verticalScrollBar()->setValue(firstRow);
}

void RowView::EnsureVisible(int row)
{
    const int first = FirstRow();
    if (row < first)
        ScrollTo(row);
    else if (row >= first + WholeVisibleRows())
        ScrollTo(row - qMax(WholeVisibleRows(), 1) + 1);
}

QPalette::ColorGroup RowView::ColorGroup() const
{
    if (!isEnabled())
        return QPalette::Disabled;
    return hasFocus() && isActiveWindow() ? QPalette::Active : QPalette::Inactive;
}

void RowView::changeEvent(QEvent *event)
{
    QTreeView::changeEvent(event);
    if (event->type() == QEvent::ActivationChange)
        viewport()->update();
}

void RowView::contextMenuEvent(QContextMenuEvent *event)
{
    event->accept(); // else a window behind the list shows its own menu
}

// Qt would make the first row current here.
void RowView::focusInEvent(QFocusEvent *event)
{
    QAbstractScrollArea::focusInEvent(event);
    viewport()->update();
    emit GotFocus();
}

void RowView::focusOutEvent(QFocusEvent *event)
{
    QAbstractScrollArea::focusOutEvent(event);
    viewport()->update();
}

void RowView::scrollContentsBy(int dx, int dy)
{
    QToolTip::hideText();
    AboutToScroll(dx, dy);
    m_firstRow = verticalScrollBar()->value();
    QTreeView::scrollContentsBy(dx, dy);
}

void RowView::wheelEvent(QWheelEvent *event)
{
    const QPoint turn = event->angleDelta();
    if (qAbs(turn.x()) > qAbs(turn.y())) {
        QTreeView::wheelEvent(event);
        return;
    }
    // A notch of 120 is two rows. Touchpads turn in smaller steps, which add up.
    m_wheel += turn.y();
    const int rows = m_wheel / 60;
    m_wheel -= rows * 60;
    ScrollTo(verticalScrollBar()->value() - rows);
    event->accept();
}
