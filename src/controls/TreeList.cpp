/*
 * Shows a tree of two levels whose items, rows and current row are kept by TreeListItems, and
 * handles its painting, clicks and keys. Hosts speak of items in the order of adding, whereas
 * mouse, keys and painter speak of rows; ItemOnRow and RowOfItem translate. PartsOf lays out a row
 * for both drawRow and ProcessItemClick, so a click hits what was painted. A host may refill or
 * even delete the tree in a signal, so code that goes on after Click checks first.
 */
#include "controls/TreeList.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QPainter>
#include <QPointer>

namespace {
constexpr int Gap = 4;
constexpr int ExpanderWidth = 16;
constexpr int ChildIndent = 14;

QRect Centred(int left, const QRect &row, const QSize &size)
{
    // A box 13 high in a row of 20 starts 3 pixels below the row's top.
    return {left, row.top() + (row.height() - size.height()) / 2, size.width(), size.height()};
}
} // namespace

TreeList::TreeList(QWidget *parent)
    : RowView(parent)
    , m_items(new TreeListItems(this))
{
    setModel(m_items);
    setHeaderHidden(true);
    // The last column fills the width and drawRow shortens long texts, so there is nothing to
    // scroll sideways.
    header()->setStretchLastSection(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

void TreeList::AddItem(const TreeListItem &item)
{
    m_items->AddItem(item);
}

void TreeList::Clear()
{
    m_items->Clear();
    ScrollTo(0);
}

int TreeList::Count() const
{
    return m_items->Count();
}

QString TreeList::List(int item) const
{
    return m_items->HasItem(item) ? m_items->Item(item).Description : QString();
}

int TreeList::FindItem(const QString &description) const
{
    for (int item = 0; item < Count(); ++item)
        if (m_items->Item(item).Description == description)
            return item;
    return -1;
}

bool TreeList::ItemIsOnRoot(int item) const
{
    return m_items->HasItem(item) && m_items->Item(item).ParentKey.isEmpty();
}

bool TreeList::Selected(int item) const
{
    return m_items->HasItem(item) && m_items->Item(item).Checked;
}

void TreeList::SetSelected(int item, bool selected)
{
    if (m_items->HasItem(item))
        m_items->SetChecked(item, selected);
}

int TreeList::CurrentIndex() const
{
    return m_items->ItemOnRow(m_items->CurrentRow);
}

void TreeList::SetCurrentIndex(int item)
{
    // A negative row means that no row shows the item. Only item -1 then clears the choice; an
    // item in a closed branch leaves it alone. A real change emits Click here too, though the
    // program made it.
    const int row = m_items->RowOfItem(item);
    if (row >= 0 || item == -1)
        SetCurrentRow(row);
}

void TreeList::SetTopIndex(int item)
{
    if (const int row = m_items->RowOfItem(item); row >= 0)
        ScrollTo(row);
}

QString TreeList::Text()
{
    // ChildEngineName is filled here, so it is read after Text. With child "B" of parent "A"
    // current, unified selection returns "A" and keeps "B"; otherwise "B" is returned and the kept
    // name is empty.
    m_childEngineName.clear();
    int item = CurrentIndex();
    if (item >= 0 && m_unifiedSelection && !ItemIsOnRoot(item)) {
        m_childEngineName = List(item);
        item = m_items->ParentOf(item);
    }
    return List(item);
}

void TreeList::ExpandAll()
{
    m_items->SetAllExpanded(true);
}

void TreeList::CollapseAll()
{
    m_items->SetAllExpanded(false);
}

TreeListItems::ExpansionState TreeList::ListExpansionState() const
{
    return m_items->ListExpansionState();
}

void TreeList::SetCheckBoxesVisible(bool visible)
{
    m_checkBoxesVisible = visible;
    viewport()->update();
}

void TreeList::SetAlignIconRight(bool right)
{
    m_alignIconRight = right;
    viewport()->update();
}

// What the user does. Hosts may refill the tree in an event: rows are looked up again after it.

void TreeList::SetCurrentRow(int row)
{
    // Keys may lead beyond the end: row 12 of 10 rows becomes 9, and in an empty tree every row
    // becomes -1.
    row = qBound(-1, row, m_items->DisplayCount() - 1);
    if (row == m_items->CurrentRow)
        return;
    m_items->CurrentRow = row;
    TellCurrentRow();
    viewport()->update();
    // Click goes last, since the host may have deleted the tree when it returns.
    emit Click();
}

/// Tells the choice even of the current row: a second click on it counts.
void TreeList::SelectItem(int row)
{
    if (!EnableRedraw())
        return;
    // Not bounded here: ProcessItemClick has already found an item on the row.
    m_items->CurrentRow = row;
    TellCurrentRow();
    viewport()->update();
    emit Click();
}

QModelIndex TreeList::CurrentModelIndex() const
{
    return m_items->index(m_items->CurrentRow);
}

void TreeList::MoveTo(int row)
{
    // The pointer turns null if a host deletes the tree during Click. The current row is read
    // anew, as the host may have chosen another, and it is scrolled into view even if it did not
    // change.
    const QPointer<TreeList> self(this);
    SetCurrentRow(row);
    if (self && m_items->CurrentRow >= 0)
        EnsureVisible(m_items->CurrentRow);
}

void TreeList::ToggleSelection(int row)
{
    if (row < 0 || row >= m_items->DisplayCount())
        return;
    // The item that comes back is the one whose tick changed, which may be the parent of the one
    // on this row. A negative number means no tick changed, and no signal goes out.
    if (const int item = m_items->ToggleSelection(row, m_unifiedSelection); item >= 0) {
        TellTick();
        emit Checked(item);
    }
}

void TreeList::ToggleExpansion(int row)
{
    const int item = m_items->ItemOnRow(row);
    m_items->SetDisplayItemExpansionState(row);
    // Rows below move when a branch opens or closes, so the current row is told to the screen
    // reader again.
    TellCurrentRow();
    viewport()->update();
    if (EnableRedraw())
        emit ItemExpansionChanged(item);
}

void TreeList::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        ProcessItemClick(event->position().toPoint(), false);
}

void TreeList::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        ProcessItemClick(event->position().toPoint(), true);
}

void TreeList::ProcessItemClick(const QPoint &place, bool doubleClick)
{
    // RowAt also counts rows below the last one; no item is found there, and a press on the empty
    // space does nothing.
    const int row = RowAt(place.y());
    const int item = m_items->ItemOnRow(row);
    if (item < 0)
        return;
    // The row is placed at height 0 because only horizontal positions are compared from here on.
    const RowParts parts = PartsOf(m_items->Item(item), QRect(0, 0, viewport()->width(), RowHeightPx()));
    // An absent part is a null rectangle with left 0 and right -1, so no position lies on it.
    const auto isOn = [x = place.x()](const QRect &part) { return x >= part.left() && x <= part.right(); };
    if (isOn(parts.Expander)) {
        ToggleExpansion(row);
        return;
    }
    // A press on the indent or on an icon before the text chooses nothing. To the right of the
    // text it still counts for the row, also on an icon there.
    const bool onCheckBox = isOn(parts.CheckBox);
    if (!onCheckBox && place.x() < parts.Text.left())
        return;

    const QPointer<TreeList> self(this);
    SelectItem(row);
    // After Click the tree may be gone or the row may show another item, which this press must not
    // tick.
    if (!self || m_items->ItemOnRow(row) != item)
        return;
    // Qt reports a double click as a press and then a double-click event. Both change the box when
    // they land on it, while on the text only the second toggles.
    if (onCheckBox) {
        m_items->SetChecked(item, !Selected(item)); // the box under the pointer, not its parent's
        TellTick();
        emit Checked(item);
    } else if (doubleClick) {
        ToggleSelection(row);
    }
}

void TreeList::keyPressEvent(QKeyEvent *event)
{
    // An ignored key goes on to the parent widget; that is how Esc can reach a window that closes
    // on it.
    if (!PressKey(event->key(), event->modifiers() & Qt::KeypadModifier))
        event->ignore();
}

bool TreeList::PressKey(int key, bool onKeypad)
{
    const int row = m_items->CurrentRow;
    // A page is one row less than fits, so one row stays in sight: 9 for 10 visible rows, and at
    // least 1 in a very low tree.
    if (const std::optional<int> target = RowForKey(key, row, qMax(WholeVisibleRows() - 1, 1))) {
        MoveTo(*target);
    } else if (key == Qt::Key_Space) {
        ToggleSelection(row);
    } else if (onKeypad && (key == Qt::Key_Plus || key == Qt::Key_Minus)) {
        const int item = m_items->ItemOnRow(row);
        // Plus acts on a closed item and minus on an open one. Otherwise nothing changes, but the
        // key still counts as used.
        if (item >= 0 && m_items->Item(item).Expanded == (key == Qt::Key_Minus))
            ToggleExpansion(row);
    } else {
        return false;
    }
    return true;
}

TreeList::RowParts TreeList::PartsOf(const TreeListItem &item, const QRect &row) const
{
    const QSize box = CheckBoxSize();
    const bool isRoot = item.ParentKey.isEmpty();
    const bool isTree = m_items->HasChildItems();
    RowParts parts;
    int left = row.left() + Gap;
    int right = row.right() - Gap;
    // Room for the expander is kept for each row once any item has children. In a row starting at
    // 0, a root goes on at 20 and a child at 34; with a box 13 wide their texts start at 37 and
    // 51.
    if (isTree) {
        if (item.HasChildren && isRoot)
            parts.Expander = QRect(left, row.top(), ExpanderWidth, row.height());
        left += ExpanderWidth + (isRoot ? 0 : ChildIndent);
    }
    if (m_checkBoxesVisible) {
        if (item.CheckboxItem)
            parts.CheckBox = Centred(left, row, box);
        if (item.CheckboxItem || (isTree && isRoot)) // texts of one level stand in line
            left += box.width() + Gap;
    }
    if (!item.ItemIcon.isNull()) {
        const int size = style()->pixelMetric(QStyle::PM_SmallIconSize, nullptr, this);
        // An icon on the right takes its room from the end of the text, one on the left moves the
        // start.
        parts.Icon = Centred(m_alignIconRight ? right - size : left, row, {size, size});
        if (m_alignIconRight)
            right -= size + Gap;
        else
            left += size + Gap;
    }
    parts.Text = QRect(QPoint(left, row.top()), QPoint(right, row.bottom()));
    return parts;
}

void TreeList::drawRow(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const int number = m_items->ItemOnRow(index.row());
    const TreeListItem item = m_items->Item(number);
    const RowParts parts = PartsOf(item, option.rect);
    const QPalette colors = Colors();

    if (!parts.Expander.isNull()) {
        QStyleOptionViewItem branch;
        // The style draws its own branch sign: State_Children asks for one, and State_Open shows
        // it opened.
        branch.initFrom(this);
        branch.rect = parts.Expander;
        branch.state |= QStyle::State_Children | QStyle::State_Item;
        if (item.Expanded)
            branch.state |= QStyle::State_Open;
        style()->drawPrimitive(QStyle::PE_IndicatorBranch, &branch, painter, this);
    }
    if (!parts.CheckBox.isNull())
        DrawCheckBox(painter, parts.CheckBox, item.Checked);

    const bool isCurrent = index.row() == m_items->CurrentRow;
    // The highlight covers the text with 2 pixels before and 4 after it, and is painted before
    // icon and text so that they stay visible. The check box keeps its plain background.
    if (isCurrent)
        painter->fillRect(parts.Text.adjusted(-Gap / 2, 0, Gap, 0), colors.color(QPalette::Highlight));
    item.ItemIcon.paint(painter, parts.Icon);

    QString text = item.Description;
    // The host may change this copy for display; Description, which List and FindItem use, stays
    // as it was. The cast is needed because drawRow is const and the signal is not.
    emit const_cast<TreeList *>(this)->FormatData(number, text);
    painter->setPen(colors.color(isCurrent ? QPalette::HighlightedText : QPalette::Text));
    painter->drawText(parts.Text, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                      option.fontMetrics.elidedText(text, Qt::ElideRight, parts.Text.width()));
}
