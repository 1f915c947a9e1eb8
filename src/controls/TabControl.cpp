#include "controls/TabControl.h"

#include <QTabBar>

TabControl::TabControl(QWidget *parent)
    : QTabWidget(parent)
{
    connect(this, &QTabWidget::currentChanged, this, [this](int index) {
        UpdateReach();
        emit TabChanged(index + 1);
    });
}

void TabControl::AddPane(QWidget *page, const QString &caption)
{
    const QSignalBlocker quiet(this); // the first page becomes current: no choice of anybody's
    addTab(page, caption);
}

bool TabControl::TabAvailable(int tab) const
{
    return tab >= 1 && tab <= TabCount() && !m_hidden.contains(tab);
}

void TabControl::SetTabAvailable(int tab, bool available)
{
    if (available)
        m_hidden.remove(tab);
    else
        m_hidden.insert(tab);
    UpdateReach();
}

// Qt would leave a disabled current tab for its neighbour, or for none.
void TabControl::UpdateReach()
{
    for (int tab = 1; tab <= TabCount(); ++tab)
        tabBar()->setTabEnabled(tab - 1, TabAvailable(tab) || tab == CurrentTab());
}

void TabControl::Step(int direction)
{
    int tab = CurrentTab() + direction;
    while (tab >= 1 && tab <= TabCount() && !TabAvailable(tab))
        tab += direction;
    if (TabAvailable(tab))
        SelectTab(tab);
}

void TabControl::Reveal(QWidget *control)
{
    for (QWidget *page = control; page->parentWidget(); page = page->parentWidget()) {
        // Pages lie in a stack within their tab widget.
        auto *tabs = qobject_cast<TabControl *>(page->parentWidget()->parentWidget());
        if (tabs && tabs->indexOf(page) >= 0)
            tabs->setCurrentWidget(page);
    }
    if (control->focusPolicy() != Qt::NoFocus || control->focusProxy())
        control->setFocus();
}
