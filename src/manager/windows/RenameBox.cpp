#include "manager/windows/RenameBox.h"

#include "controls/FocusWatch.h"
#include "controls/MultiList.h"

#include <QKeyEvent>

RenameBox::RenameBox(MultiList *list)
    : QLineEdit(list->parentWidget())
    , m_list(list)
{
    hide();
    connect(new FocusWatch(this), &FocusWatch::LostFocus, this, &RenameBox::HideRenameBox);
    for (const auto leaves : {&MultiList::BeforeHScroll, &MultiList::BeforeVScroll, &MultiList::Click})
        connect(list, leaves, this, &RenameBox::HideRenameBox);
}

void RenameBox::Open()
{
    const QModelIndex cell = m_list->model()->index(m_list->CurrentIndex() - 1, 1);
    m_list->scrollTo(cell);
    const QRect place = m_list->visualRect(cell);
    setGeometry({m_list->viewport()->mapTo(parentWidget(), place.topLeft()), place.size()});
    m_oldName = m_list->Item(m_list->CurrentIndex(), 1);
    setText(m_oldName);
    selectAll();
    show();
    raise();
    setFocus();
}

void RenameBox::HideRenameBox()
{
    if (hasFocus())
        m_list->setFocus();
    hide();
}

void RenameBox::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape) {
        HideRenameBox();
    } else if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) {
        HideRenameBox();
        emit Entered(m_oldName, text());
    } else {
        QLineEdit::keyPressEvent(event);
    }
}
