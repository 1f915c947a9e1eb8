#pragma once

#include "controls/RowView.h"
#include "controls/TreeListItems.h"

/// A tree of two levels with a check box before its items. Items count from 0 in the order
/// of adding, whatever row shows them; -1 is none.
class TreeList : public RowView {
    Q_OBJECT
public:
    explicit TreeList(QWidget *parent = nullptr);

    /// With named members: AddItem({.Description = text, .ItemKey = text, .CheckboxItem = true}).
    /// A child comes after its parent.
    void AddItem(const TreeListItem &item);
    void Clear();
    int Count() const;
    int NewIndex() const { return Count() - 1; }
    QString List(int item) const;
    /// The first item with exactly that text.
    int FindItem(const QString &description) const;
    bool ItemIsOnRoot(int item) const;
    /// The item's tick. Setting it raises no event.
    bool Selected(int item) const;
    void SetSelected(int item, bool selected);

    int CurrentIndex() const;
    /// An item in a closed branch changes nothing. Does not scroll: see SetTopIndex.
    void SetCurrentIndex(int item);
    void SetTopIndex(int item);
    /// The current item's text. For a child under unified selection it is the parent's, and
    /// the child's own is in ChildEngineName until the next call.
    QString Text();
    QString ChildEngineName() const { return m_childEngineName; }

    void ExpandAll();
    void CollapseAll();
    TreeListItems::ExpansionState ListExpansionState() const;

    /// Ticking a child by Space or double click ticks its parent; on at first.
    void SetParentChildrenUnifiedSelection(bool unified) { m_unifiedSelection = unified; }
    /// On at first.
    bool CheckBoxesVisible() const { return m_checkBoxesVisible; }
    void SetCheckBoxesVisible(bool visible);
    /// Icons stand at the right end of the rows, not before the texts.
    void SetAlignIconRight(bool right);

signals:
    void Click(); ///< a row was chosen, or none is current any more
    void Checked(int item); ///< the user changed the item's tick
    void ItemExpansionChanged(int item); ///< by the user
    void FormatData(int item, QString &text); ///< before an item is shown

protected:
    QModelIndex CurrentModelIndex() const override;
    void drawRow(QPainter *painter, const QStyleOptionViewItem &option,
                 const QModelIndex &index) const override;
    void keyPressEvent(QKeyEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *) override { }
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *) override { }

private:
    /// Where a row shows what; what it lacks is empty.
    struct RowParts {
        QRect Expander;
        QRect CheckBox;
        QRect Icon;
        QRect Text;
    };
    RowParts PartsOf(const TreeListItem &item, const QRect &row) const;
    void ProcessItemClick(const QPoint &place, bool doubleClick);
    void SelectItem(int row);
    void SetCurrentRow(int row);
    void MoveTo(int row);
    void ToggleSelection(int row);
    void ToggleExpansion(int row);
    bool PressKey(int key, bool onKeypad);

    TreeListItems *m_items;
    QString m_childEngineName;
    bool m_unifiedSelection = true;
    bool m_checkBoxesVisible = true;
    bool m_alignIconRight = false;
};
