/*
 * Manages a row of tabs whose pages may be rows of tabs themselves, and keeps hidden tabs out of
 * the user's reach. m_hidden holds tab numbers counted from 1, while Qt's own indexes count from
 * 0. Changing availability or turning to another tab works out again which tabs Qt enables.
 * Stepping moves through the sub-tabs first and turns the outer row once they can go no further.
 */
#include "controls/TabControl.h"

#include "controls/PageScroller.h"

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

TabControl *TabControl::AddSubTabs(const QString &name, const QString &caption)
{
    // Made without a parent; addTab in AddPane puts it among the pages, which then own it.
    auto *subTabs = new TabControl;
    subTabs->setObjectName(name);
    subTabs->setDocumentMode(true);
    subTabs->setUsesScrollButtons(false);
    connect(subTabs, &TabControl::TabChanged, this, &TabControl::SubTabChanged);
    AddPane(subTabs, caption);
    return subTabs;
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
    // A hidden tab that is current stays enabled; once another is chosen, currentChanged leads
    // here again and the tab is disabled.
    for (int tab = 1; tab <= TabCount(); ++tab)
        tabBar()->setTabEnabled(tab - 1, TabAvailable(tab) || tab == CurrentTab());
}

TabControl *TabControl::CurrentSubTabs() const
{
    return qobject_cast<TabControl *>(currentWidget());
}

int TabControl::Neighbour(int direction) const
{
    // With four tabs, tab 3 hidden and tab 2 current, direction 1 passes over 3 and gives 4. From
    // 4 it runs out at 5 and gives 0.
    for (int tab = CurrentTab() + direction; tab >= 1 && tab <= TabCount(); tab += direction) {
        if (TabAvailable(tab))
            return tab;
    }
    return 0;
}

bool TabControl::CanStep(int direction) const
{
    return Neighbour(direction) != 0 || (CurrentSubTabs() && CurrentSubTabs()->CanStep(direction));
}

void TabControl::Step(int direction)
{
    if (TabControl *subTabs = CurrentSubTabs(); subTabs && subTabs->CanStep(direction)) {
        subTabs->Step(direction);
    } else if (const int tab = Neighbour(direction)) {
        // The sub-tabs are set before their page is turned to, at the end nearest to where the
        // user comes from: the first going forward, the last going back.
        if (auto *entered = qobject_cast<TabControl *>(widget(tab - 1)))
            entered->SelectTab(direction > 0 ? 1 : entered->TabCount());
        SelectTab(tab);
    }
}

void TabControl::Reveal(QWidget *control)
{
    if (!control)
        return;
    QList<PageScroller *> scrollers;
    // Climbs from the control outwards, so inner pages are turned before outer ones and scrollers
    // are gathered innermost first.
    for (QWidget *page = control; page->parentWidget(); page = page->parentWidget()) {
        // Pages lie in a stack within their tab widget.
        auto *tabs = qobject_cast<TabControl *>(page->parentWidget()->parentWidget());
        if (tabs && tabs->indexOf(page) >= 0)
            tabs->setCurrentWidget(page);
        else if (auto *scroller = qobject_cast<PageScroller *>(page))
            scrollers += scroller;
    }
    for (PageScroller *scroller : scrollers) // only a page that is shown has its size
        scroller->ensureWidgetVisible(control);
    if (control->focusPolicy() != Qt::NoFocus || control->focusProxy())
        control->setFocus();
}
