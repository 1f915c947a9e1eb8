#include "controls/MultiListHeader.h"

#include "controls/MultiList.h"
#include "controls/MultiListRows.h"

#include <QMouseEvent>
#include <QPointer>
#include <QStyleOptionHeader>

namespace {
constexpr int DividerReach = 10;
constexpr int LeastWidth = 20;
} // namespace

MultiListHeader::MultiListHeader(MultiList *list)
    : QHeaderView(Qt::Horizontal, list)
    , m_list(list)
{
    setHighlightSections(false);
    setMinimumSectionSize(0);
    setStretchLastSection(true);
    setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    setMouseTracking(true);
}

void MultiListHeader::initStyleOptionForIndex(QStyleOptionHeader *option, int column) const
{
    QHeaderView::initStyleOptionForIndex(option, column);
    if (m_list->m_rows->HasColumn(column) && m_list->m_rows->Column(column).Flags & MultiList::Right)
        option->textAlignment = Qt::AlignRight | Qt::AlignVCenter; // as its figures
    if (column == m_pressed)
        option->state |= QStyle::State_Sunken;
    if (m_list->AllowColumnSort() && column == m_list->SortColumn())
        option->sortIndicator =
            m_list->SortDescending() ? QStyleOptionHeader::SortDown : QStyleOptionHeader::SortUp;
}

int MultiListHeader::DividerAt(int x) const
{
    for (int column = 0; m_list->AllowColumnResize() && column < count(); ++column) {
        const int edge = sectionViewportPosition(column) + sectionSize(column);
        if (sectionSize(column) > 0 && qAbs(x - edge) < DividerReach)
            return column;
    }
    return -1;
}

void MultiListHeader::mousePressEvent(QMouseEvent *event)
{
    const QPointer<MultiListHeader> self(this);
    const int x = event->position().toPoint().x();
    m_resizing = DividerAt(x);
    const int column = m_resizing < 0 && m_list->AllowColumnSort() ? logicalIndexAt(x) : -1;
    if (column >= 0) {
        m_pressed = column;
        updateSection(column);
        m_list->SetSortColumn(column);
        emit m_list->HeaderClick(column);
    }
    if (self)
        m_list->RaiseMouse(&MultiList::MouseDown, this, *event);
}

// Two quick clicks sort twice.
void MultiListHeader::mouseDoubleClickEvent(QMouseEvent *event)
{
    mousePressEvent(event);
}

void MultiListHeader::mouseMoveEvent(QMouseEvent *event)
{
    const int x = event->position().toPoint().x();
    if (m_resizing >= 0) {
        m_list->m_rows->Column(m_resizing).Width = qMax(x - sectionViewportPosition(m_resizing), LeastWidth);
        m_list->ApplyColumnWidth(m_resizing);
    } else {
        setCursor(DividerAt(x) >= 0 ? Qt::SplitHCursor : Qt::ArrowCursor);
    }
    const QPoint position = mapTo(m_list, event->position().toPoint());
    emit m_list->MouseMove(event->buttons(), event->modifiers(), position.x(), position.y());
}

void MultiListHeader::mouseReleaseEvent(QMouseEvent *event)
{
    const QPointer<MultiListHeader> self(this);
    m_pressed = -1;
    viewport()->update();
    if (const int column = std::exchange(m_resizing, -1); column >= 0)
        emit m_list->ColumnResized(column);
    if (self)
        m_list->RaiseMouse(&MultiList::MouseUp, this, *event);
}
