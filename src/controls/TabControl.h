#pragma once

#include <QSet>
#include <QTabWidget>

/// A row of tabs, each with its page. Tabs count from 1 in the order of adding.
class TabControl : public QTabWidget {
    Q_OBJECT
public:
    explicit TabControl(QWidget *parent = nullptr);

    void AddPane(QWidget *page, const QString &caption);
    /// A pane that is a row of tabs itself.
    TabControl *AddSubTabs(const QString &name, const QString &caption);
    int TabCount() const { return count(); }
    int CurrentTab() const { return currentIndex() + 1; }
    void SelectTab(int tab) { setCurrentIndex(tab - 1); }
    /// The neighbour within the user's reach; at the end nothing changes. Both lead through
    /// the sub-tabs too.
    void NextTab() { Step(1); }
    void PreviousTab() { Step(-1); }
    bool HasNextTab() const { return CanStep(1); }
    bool HasPreviousTab() const { return CanStep(-1); }

    /// Takes the tab out of the user's reach. A current one stays until another is chosen.
    void HideTab(int tab) { SetTabAvailable(tab, false); }
    void ShowTab(int tab) { SetTabAvailable(tab, true); }
    void SetTabAvailable(int tab, bool available);
    bool TabAvailable(int tab) const;

    /// Turns to the page on which the control stands, through all tabs within tabs, and gives it
    /// the focus if it takes any. Nothing happens without a control.
    static void Reveal(QWidget *control);

signals:
    void TabChanged(int tab);
    void SubTabChanged();

private:
    TabControl *CurrentSubTabs() const;
    /// 0 without one.
    int Neighbour(int direction) const;
    bool CanStep(int direction) const;
    void Step(int direction);
    void UpdateReach();

    QSet<int> m_hidden;
};
