#pragma once

#include <QHeaderView>

class MultiList;

/// The captions of a MultiList: a press of any button chooses a column to sort by, or drags
/// a divider.
class MultiListHeader : public QHeaderView {
    Q_OBJECT
public:
    explicit MultiListHeader(MultiList *list);

protected:
    void initStyleOptionForIndex(QStyleOptionHeader *option, int column) const override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    int DividerAt(int x) const;

    MultiList *m_list;
    int m_resizing = -1; ///< the column whose right edge is being dragged
    int m_pressed = -1;
};
