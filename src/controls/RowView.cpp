#include "controls/RowView.h"

#include <QAccessible>
#include <QContextMenuEvent>
#include <QHeaderView>
#include <QScrollBar>
#include <QAbstractItemDelegate>
#include <QToolTip>
#include <QWheelEvent>

namespace {
constexpr int RowPadding = 6; ///< keeps the check boxes of neighbouring rows apart

/// Tells the view how tall its rows are; they are painted by the view itself.
class RowHeight : public QAbstractItemDelegate {
public:
    using QAbstractItemDelegate::QAbstractItemDelegate;

    void paint(QPainter *, const QStyleOptionViewItem &, const QModelIndex &) const override { }
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &) const override
    {
        return {0, option.fontMetrics.height() + RowPadding};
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

void RowView::SetEnableRedraw(bool enable)
{
    m_enableRedraw = enable;
    setUpdatesEnabled(enable);
    if (enable && currentIndex() != CurrentModelIndex())
        TellCurrentRow();
}

int RowView::RowHeightPx() const
{
    return fontMetrics().height() + RowPadding;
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

std::optional<int> RowView::RowForKey(int key, int row, int page) const
{
    switch (key) {
    case Qt::Key_Down:
    case Qt::Key_Right:
        return row + 1;
    case Qt::Key_Up:
    case Qt::Key_Left:
        return qMax(row - 1, 0);
    case Qt::Key_PageDown:
        return row + page;
    case Qt::Key_PageUp:
        return row < 0 ? row : qMax(row - page, 0);
    case Qt::Key_Home:
        return 0;
    case Qt::Key_End:
        return model()->rowCount() - 1;
    default:
        return std::nullopt;
    }
}

void RowView::EnsureVisible(int row)
{
    const int first = FirstRow();
    if (row < first)
        ScrollTo(row);
    else if (row >= first + WholeVisibleRows())
        ScrollTo(row - qMax(WholeVisibleRows(), 1) + 1);
}

QPalette RowView::Colors() const
{
    QPalette colors = palette();
    if (!isEnabled())
        colors.setCurrentColorGroup(QPalette::Disabled);
    else
        colors.setCurrentColorGroup(hasFocus() && isActiveWindow() ? QPalette::Active : QPalette::Inactive);
    return colors;
}

void RowView::TellCurrentRow()
{
    setCurrentIndex({}); // readers hear of changes only
    setCurrentIndex(CurrentModelIndex());
}

/// Tells screen readers that the current row's tick changed.
void RowView::TellTick() const
{
    if (!QAccessible::isActive())
        return;
    const QAccessibleInterface *list = QAccessible::queryAccessibleInterface(const_cast<RowView *>(this));
    QAccessibleInterface *row = list ? list->focusChild() : nullptr;
    if (!row || !row->state().checkable)
        return;
    QAccessible::State changed;
    changed.checked = true;
    QAccessibleStateChangeEvent event(row, changed);
    QAccessible::updateAccessibility(&event);
}

QSize RowView::CheckBoxSize() const
{
    return {style()->pixelMetric(QStyle::PM_IndicatorWidth, nullptr, this),
            style()->pixelMetric(QStyle::PM_IndicatorHeight, nullptr, this)};
}

void RowView::DrawCheckBox(QPainter *painter, const QRect &box, bool checked) const
{
    QStyleOptionViewItem option;
    option.initFrom(this);
    option.rect = box;
    option.state &= ~(QStyle::State_HasFocus | QStyle::State_MouseOver);
    option.state |= checked ? QStyle::State_On : QStyle::State_Off;
    style()->drawPrimitive(QStyle::PE_IndicatorItemViewItemCheck, &option, painter, this);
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
    // Qt tells the focus of the list itself after this event.
    QMetaObject::invokeMethod(this, &RowView::TellCurrentRow, Qt::QueuedConnection);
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
