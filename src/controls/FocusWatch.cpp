#include "controls/FocusWatch.h"

#include <QApplication>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QScopedValueRollback>

namespace {
/// The window in which a handler of ours is running.
const QWidget *g_handlingIn = nullptr;

/// The child window or the window in which the control stands.
const QWidget *FormOf(const QWidget *control)
{
    while (!control->isWindow() && !qobject_cast<const QMdiSubWindow *>(control))
        control = control->parentWidget();
    return control;
}
} // namespace

FocusWatch::FocusWatch(QWidget *control)
    : QObject(control)
    , m_control(control)
{
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget *, QWidget *now) { FocusChanged(now); });
}

void FocusWatch::FocusChanged(QWidget *now)
{
    if (!now || now->window() != m_control->window() || qobject_cast<QMenuBar *>(now)
        || qobject_cast<QMdiSubWindow *>(now))
        return;
    const QWidget *before = m_lastFocused;
    m_lastFocused = now;
    if (!before || Holds(before) == Holds(now))
        return;
    if (Holds(before)) {
        // Two controls that refuse their entries would take the focus from each other for ever.
        if (g_handlingIn != m_control->window())
            Announce(&FocusWatch::LostFocus);
    } else if (FormOf(before) == FormOf(now)) {
        Announce(&FocusWatch::GotFocus);
    }
}

bool FocusWatch::Holds(const QWidget *widget) const
{
    return widget == m_control || m_control->isAncestorOf(widget);
}

void FocusWatch::Announce(void (FocusWatch::*signal)())
{
    QMetaObject::invokeMethod(
        this,
        [this, signal] {
            const QScopedValueRollback<const QWidget *> handling(g_handlingIn, m_control->window());
            if (FormOf(m_control)->isVisible())
                emit(this->*signal)();
        },
        Qt::QueuedConnection);
}
