#include "platform/windows/ClosedWindow.h"

#include <QMdiSubWindow>
#include <QPointer>

std::function<bool()> ClosedWindow(QWidget *inside)
{
    if (!inside)
        return [] { return false; };
    QWidget *window = inside;
    while (window && !window->isWindow() && !qobject_cast<QMdiSubWindow *>(window))
        window = window->parentWidget();
    return [window = QPointer(window)] { return !window || window->isHidden(); };
}
