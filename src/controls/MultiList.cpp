#include "controls/MultiList.h"

#include "controls/MultiListHeader.h"
#include "controls/MultiListRows.h"
#include "core/windows/GlobalModule.h"
#include "platform/RunTimeError.h"
#include "platform/Screen.h"

#include <QApplication>
#include <QHelpEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QPointer>
#include <QTextDocument>
#include <QToolTip>

using namespace Qt::StringLiterals;

namespace {
constexpr int TypeAheadPause = 750; ///< milliseconds
constexpr int TextMargin = 4;
constexpr int MeasuredLength = 1000;
constexpr int WrongNumberOfArguments = 450;
} // namespace

MultiList::MultiList(QWidget *parent)
    : RowView(parent)
    , m_rows(new MultiListRows(this))
    , m_header(new MultiListHeader(this))
{
    setHeader(m_header);
    setModel(m_rows);
    ApplyColumnWidth(0);
    viewport()->setMouseTracking(true);
    connect(m_rows, &MultiListRows::GetCompareString, this, &MultiList::GetCompareString);
    connect(m_rows, &MultiListRows::FormatData, this, &MultiList::FormatData);
    UpdateHeader();
}

// Columns

void MultiList::AddColumn(const QString &caption, int flags)
{
    m_rows->AddColumn({caption, 100, flags, false});
    ApplyColumnWidth(ColumnCount());
    UpdateHeader();
    Clear();
}

void MultiList::ClearColumns()
{
    m_rows->ClearColumns();
    Clear();
    SetSortColumn(1);
}

int MultiList::ColumnCount() const
{
    return m_rows->ColumnCount();
}

double MultiList::ColumnWidth(int column) const
{
    return m_rows->HasColumn(column) ? m_rows->Column(column).Width * Screen::TwipsPerPixelX : 0;
}

void MultiList::SetColumnWidth(int column, double twips)
{
    if (!m_rows->HasColumn(column))
        return;
    m_rows->Column(column).Width = twips / Screen::TwipsPerPixelX;
    ApplyColumnWidth(column);
}

bool MultiList::ColumnAutosize(int column) const
{
    return m_rows->HasColumn(column) && m_rows->Column(column).AutoSize;
}

void MultiList::SetColumnAutosize(int column, bool autosize)
{
    if (m_rows->HasColumn(column))
        m_rows->Column(column).AutoSize = autosize;
}

void MultiList::SetSortColumn(int column)
{
    m_sortColumn = column;
    UpdateHeader();
}

bool MultiList::SortDescending() const
{
    return m_rows->SortDescending;
}

void MultiList::SetSortDescending(bool descending)
{
    m_rows->SortDescending = descending;
    UpdateHeader();
}

void MultiList::UpdateHeader()
{
    m_header->setVisible(m_showHeader);
    m_header->setFixedHeight(HeaderHeightPx());
    m_header->viewport()->update();
}

void MultiList::ApplyColumnWidth(int column)
{
    m_header->resizeSection(column, qRound(m_rows->Column(column).Width));
}

/// Measures the row's texts for the columns that size themselves.
void MultiList::MeasureRow(int row)
{
    MultiListItem &item = m_rows->Row(row);
    for (int column = 1; column <= ColumnCount(); ++column) {
        if (!m_rows->Column(column).AutoSize)
            continue;
        item.TextWidths.resize(ColumnCount() + 1);
        const QString text = (item.Texts.at(column) + u"   "_s).left(MeasuredLength);
        item.TextWidths[column] = fontMetrics().horizontalAdvance(text);
    }
}

/// Widens the columns that size themselves for a row, or with 0 fits them to all rows.
void MultiList::FitColumns(int row)
{
    for (int column = 1; column <= ColumnCount(); ++column) {
        if (!m_rows->Column(column).AutoSize)
            continue;
        int width = row > 0 ? qRound(m_rows->Column(column).Width) : 0;
        for (int i = row > 0 ? row : 1; i <= (row > 0 ? row : Count()); ++i)
            width = qMax(width, m_rows->Row(i).TextWidths.value(column));
        m_rows->Column(column).Width = width;
        ApplyColumnWidth(column);
    }
}

// Rows

MultiListItem MultiList::NewItem(const QStringList &texts) const
{
    if (texts.size() > ColumnCount())
        throw RunTimeError(WrongNumberOfArguments, u"MultiList.AddItem"_s, u"More texts than columns"_s);

    MultiListItem item;
    item.Texts = QStringList(QString()) + texts;
    item.Texts.resize(ColumnCount() + 1);
    item.CheckboxVisible = m_checkBoxes;
    return item;
}

bool MultiList::AddItem(bool selectIfExists, int position, const QStringList &texts)
{
    const MultiListItem item = NewItem(texts);
    const auto place = m_rows->FindListItem(m_rows->GetItemCompareString(item.Texts), position);
    const bool added = place.Insert > 0;
    if (added) {
        m_rows->Insert(place.Insert, item);
        if (place.Insert <= m_currentIndex)
            ++m_currentIndex;
    }
    m_newIndex = added ? place.Insert : place.Existing;
    MeasureRow(m_newIndex);
    FitColumns(m_newIndex);
    if (!added && selectIfExists)
        SetSelected(m_newIndex, true);
    emit ItemAdded(m_newIndex);
    return added;
}

void MultiList::SetItems(const QList<QStringList> &rows)
{
    Clear();
    for (const QStringList &texts : rows) {
        m_rows->Insert(Count() + 1, NewItem(texts));
        MeasureRow(Count());
    }
    FitColumns(0);
}

void MultiList::RemoveItem(int row)
{
    if (!m_rows->HasRow(row))
        return;
    const int top = TopRow();
    const bool wasCurrent = row == m_currentIndex;
    if (wasCurrent)
        setCurrentIndex({}); // Qt would tell screen readers of the row below
    m_rows->Remove(row);
    FitColumns(0);
    if (row <= top && top > 1)
        ScrollTo(top - 2);
    if (row <= m_currentIndex)
        --m_currentIndex;
    if (wasCurrent)
        TellCurrentRow();
    viewport()->update();

    const QPointer<MultiList> self(this);
    if (wasCurrent)
        emit Click();
    if (self)
        emit ItemRemoved();
}

void MultiList::Clear()
{
    m_rows->Clear();
    ScrollTo(0);
    const QPointer<MultiList> self(this);
    if (std::exchange(m_currentIndex, 0) != 0)
        emit Click();
    if (self)
        emit ItemRemoved();
}

int MultiList::Count() const
{
    return m_rows->Count();
}

int MultiList::FindItem(const QString &compareString)
{
    return m_rows->FindListItem(compareString).Existing;
}

void MultiList::SetCurrentIndex(int row)
{
    if (qBound(0, row, Count()) == m_currentIndex)
        return;
    const QPointer<MultiList> self(this);
    emit BeforeSelectionChange();
    if (!self)
        return;
    m_currentIndex = qBound(0, row, Count()); // the handler may have removed rows
    if (m_currentIndex > 0)
        EnsureVisible(m_currentIndex - 1);
    TellCurrentRow();
    viewport()->update();
    emit Click();
}

QModelIndex MultiList::CurrentModelIndex() const
{
    return m_rows->index(m_currentIndex - 1, 1);
}

QString MultiList::Text()
{
    return m_currentIndex > 0 ? m_rows->GetItemCompareString(m_rows->Row(m_currentIndex).Texts) : QString();
}

// One row

template <class Value> void MultiList::ChangeRow(int row, Value MultiListItem::*member, Value value)
{
    if (!m_rows->HasRow(row))
        return;
    m_rows->Row(row).*member = value;
    m_rows->Changed(row);
}

QString MultiList::Item(int row, int column) const
{
    return m_rows->HasRow(row) && m_rows->HasColumn(column) ? m_rows->Row(row).Texts.at(column) : QString();
}

void MultiList::SetItem(int row, int column, const QString &text)
{
    if (!m_rows->HasRow(row) || !m_rows->HasColumn(column))
        return;
    m_rows->Row(row).Texts[column] = text;
    MeasureRow(row);
    FitColumns(row);
    m_rows->Changed(row);
}

int MultiList::ItemData(int row) const
{
    return m_rows->HasRow(row) ? m_rows->Row(row).ItemData : 0;
}

void MultiList::SetItemData(int row, int data)
{
    ChangeRow(row, &MultiListItem::ItemData, data);
}

bool MultiList::Selected(int row) const
{
    return m_rows->HasRow(row) && m_rows->Row(row).Selected;
}

void MultiList::SetSelected(int row, bool selected)
{
    ChangeRow(row, &MultiListItem::Selected, selected);
}

bool MultiList::CheckboxVisible(int row) const
{
    return m_rows->HasRow(row) && m_rows->Row(row).CheckboxVisible;
}

void MultiList::SetCheckboxVisible(int row, bool visible)
{
    ChangeRow(row, &MultiListItem::CheckboxVisible, visible);
}

void MultiList::SetItemForeColor(int row, quint32 color)
{
    ChangeRow(row, &MultiListItem::ItemForeColor, color);
}

void MultiList::SetItemBackColor(int row, quint32 color)
{
    ChangeRow(row, &MultiListItem::ItemBackColor, color);
}

void MultiList::SelectEvery(bool selected)
{
    if (!m_checkBoxes)
        return;
    for (int row = 1; row <= Count(); ++row)
        m_rows->Row(row).Selected = selected;
    m_rows->Changed(0);
}

void MultiList::ToggleSelection(int row)
{
    // A row without a box cannot be ticked off: its host decided that it stays.
    if (!m_checkBoxes || !CheckboxVisible(row))
        return;
    SetSelected(row, !Selected(row));
    TellTick();
    emit Checked(row);
}

// Settings

void MultiList::SetAllowColumnSort(bool allow)
{
    m_allowColumnSort = allow;
    m_header->setSectionsClickable(allow); // shows the column under the pointer; the presses are ours
    UpdateHeader();
}

void MultiList::SetCheckBoxes(bool checkBoxes)
{
    m_checkBoxes = checkBoxes;
    m_rows->Column(0).Width = checkBoxes ? RowHeightPx() + 8 : 0;
    ApplyColumnWidth(0);
}

void MultiList::SetShowHeader(bool show)
{
    m_showHeader = show;
    UpdateHeader();
}

// Places

int MultiList::TopRow()
{
    return FirstRow() + 1;
}

int MultiList::HeaderHeightPx() const
{
    return RowHeightPx() + 2;
}

int MultiList::RowHeight() const
{
    return RowHeightPx() * int(Screen::TwipsPerPixelY);
}

int MultiList::HeaderHeight() const
{
    return HeaderHeightPx() * int(Screen::TwipsPerPixelY);
}

int MultiList::IndexFromPosition(int y)
{
    const int inside = viewport()->mapFrom(this, QPoint(0, y)).y();
    const int row = inside < 0 ? 0 : RowAt(inside) + 1;
    return m_rows->HasRow(row) ? row : 0;
}

void MultiList::AboutToScroll(int dx, int dy)
{
    if (dy != 0)
        emit BeforeVScroll();
    if (dx != 0)
        emit BeforeHScroll();
}

void MultiList::changeEvent(QEvent *event)
{
    RowView::changeEvent(event);
    if (event->type() == QEvent::FontChange && m_header)
        UpdateHeader();
}

// Until it is shown a window does not know how many rows fit.
void MultiList::showEvent(QShowEvent *event)
{
    RowView::showEvent(event);
    if (!std::exchange(m_wasShown, true) && m_currentIndex > 0)
        EnsureVisible(m_currentIndex - 1);
}

// Keys

void MultiList::keyPressEvent(QKeyEvent *event)
{
    const QPointer<MultiList> self(this);
    int key = event->key();
    emit KeyDown(key, event->modifiers());
    if (!self || key == 0 || PressKey(key))
        return;

    const bool isCommand = event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    const QChar typed = event->text().isEmpty() || isCommand ? QChar() : event->text().at(0);
    if (typed > u' ' && typed <= u'z') {
        TypeAhead(typed);
    } else {
        m_typeAheadText.clear();
        event->ignore(); // Enter and Esc are for the window
    }
}

/// Moves or ticks; false for any other key.
bool MultiList::PressKey(int key)
{
    const std::optional<int> row = RowForKey(key, m_currentIndex - 1, WholeVisibleRows());
    if (row)
        SetCurrentIndex(*row + 1);
    else if (key == Qt::Key_Space)
        ToggleSelection(m_currentIndex);
    return row || key == Qt::Key_Space;
}

/// Finds the row that begins with the letters typed without a pause; the same letter again
/// and again steps through its rows.
void MultiList::TypeAhead(QChar character)
{
    if (m_typeAheadText.isEmpty() || !m_lastKey.isValid() || m_lastKey.elapsed() >= TypeAheadPause) {
        m_typeAheadText.clear();
        m_typeAheadIndex = m_currentIndex;
    }
    m_lastKey.start();
    m_typeAheadText += character;

    const bool sameLetter = m_typeAheadText.count(character, Qt::CaseInsensitive) == m_typeAheadText.size();
    if (sameLetter) {
        const int before = m_typeAheadIndex;
        m_typeAheadIndex = m_rows->NextPartialMatch(character, before + 1);
        if (m_typeAheadIndex == 0 && before > 0)
            m_typeAheadIndex = m_rows->NextPartialMatch(character, 1);
    } else {
        m_typeAheadIndex = m_rows->NextPartialMatch(m_typeAheadText, m_typeAheadIndex);
    }
    if (m_typeAheadIndex > 0)
        SetCurrentIndex(m_typeAheadIndex);
    else
        QApplication::beep();
}

// Mouse. Hosts open menus, refill the list or close the window in the events: after one,
// nothing is as it was.

void MultiList::mousePressEvent(QMouseEvent *event)
{
    const QPointer<MultiList> self(this);
    const QPoint place = event->position().toPoint();
    if (const int row = RowAt(place.y()) + 1; m_rows->HasRow(row)) {
        SetCurrentIndex(row);
        const bool onCheckBox =
            self && place.x() < m_header->sectionViewportPosition(0) + m_header->sectionSize(0);
        if (onCheckBox && m_currentIndex == row)
            ToggleSelection(row);
    }
    if (self)
        RaiseMouse(&MultiList::MouseDown, viewport(), *event);
}

void MultiList::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton) {
        mousePressEvent(event);
        return;
    }
    const QPointer<MultiList> self(this);
    ToggleSelection(RowAt(event->position().toPoint().y()) + 1);
    if (self)
        emit DblClick();
}

void MultiList::mouseMoveEvent(QMouseEvent *event)
{
    const QPoint place = viewport()->mapTo(this, event->position().toPoint());
    emit MouseMove(event->buttons(), event->modifiers(), place.x(), place.y());
}

void MultiList::mouseReleaseEvent(QMouseEvent *event)
{
    RaiseMouse(&MultiList::MouseUp, viewport(), *event);
}

void MultiList::RaiseMouse(void (MultiList::*event)(Qt::MouseButton, Qt::KeyboardModifiers, int, int),
                           const QWidget *source, const QMouseEvent &mouse)
{
    const QPoint place = source->mapTo(this, mouse.position().toPoint());
    (this->*event)(mouse.button(), mouse.modifiers(), place.x(), place.y());
}

// The menus that hosts open at a right press come by the menu key, too.
void MultiList::contextMenuEvent(QContextMenuEvent *event)
{
    RowView::contextMenuEvent(event);
    if (event->reason() != QContextMenuEvent::Keyboard || m_currentIndex == 0)
        return;
    EnsureVisible(m_currentIndex - 1);
    const int middle = (m_currentIndex - TopRow()) * RowHeightPx() + RowHeightPx() / 2;
    const QPoint place = viewport()->mapTo(this, QPoint(m_header->sectionViewportPosition(1), middle));
    emit MouseDown(Qt::RightButton, event->modifiers(), place.x(), place.y());
}

// Painting and tool tips

QRect MultiList::CellRect(int column, const QRect &row) const
{
    return {m_header->sectionViewportPosition(column), row.top(), m_header->sectionSize(column),
            row.height()};
}

void MultiList::drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const int row = index.row() + 1;
    const MultiListItem item = m_rows->Row(row);
    const bool isCurrent = row == m_currentIndex;
    const QPalette colors = Colors();
    painter->fillRect(option.rect,
                      isCurrent ? colors.color(QPalette::Highlight)
                                : GlobalModule::ResolveColor(item.ItemBackColor, colors));
    if (m_checkBoxes && item.CheckboxVisible)
        DrawCheckBox(
            painter,
            QStyle::alignedRect(layoutDirection(), Qt::AlignCenter, CheckBoxSize(), CellRect(0, option.rect)),
            item.Selected);

    painter->setPen(isCurrent ? colors.color(QPalette::HighlightedText)
                              : GlobalModule::ResolveColor(item.ItemForeColor, colors));
    for (int column = 1; column <= ColumnCount(); ++column) {
        const QRect cell = CellRect(column, option.rect).adjusted(TextMargin, 0, -TextMargin, 0);
        if (cell.width() <= 0 || cell.right() < 0 || cell.left() > option.rect.right())
            continue;
        const int flags = m_rows->Column(column).Flags;
        QString toolTip;
        QString text = m_rows->CellText(row, column, toolTip);
        if (flags != 0)
            text = option.fontMetrics.elidedText(
                text, flags & HeadTruncation ? Qt::ElideLeft : Qt::ElideRight, cell.width());
        const Qt::Alignment sides[] = {Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight, Qt::AlignRight};
        painter->setClipRect(cell);
        painter->drawText(cell, int(sides[flags & 3] | Qt::AlignVCenter) | Qt::TextSingleLine, text);
        painter->setClipping(false);
    }
}

QString MultiList::ToolTipAt(const QPoint &place)
{
    const int row = RowAt(place.y()) + 1;
    const int column = m_header->logicalIndexAt(place.x());
    if (!m_rows->HasRow(row))
        return {};
    if (m_rows->HasColumn(column)) {
        QString toolTip;
        const QString text = m_rows->CellText(row, column, toolTip);
        if (fontMetrics().horizontalAdvance(text) > m_header->sectionSize(column) - 2 * TextMargin
            && !toolTip.isEmpty())
            return toolTip;
    }
    return m_toolTipDefaultText;
}

bool MultiList::viewportEvent(QEvent *event)
{
    if (event->type() != QEvent::ToolTip || !m_contentToolTips)
        return RowView::viewportEvent(event);
    const auto *help = static_cast<QHelpEvent *>(event);
    const QString text = ToolTipAt(help->pos());
    // A name like "<New Mission>" is no markup.
    QToolTip::showText(help->globalPos(), Qt::mightBeRichText(text) ? text.toHtmlEscaped() : text,
                       viewport());
    return true;
}
