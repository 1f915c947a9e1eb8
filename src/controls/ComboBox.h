#pragma once

#include <QComboBox>

/// A box to type into, with a list to choose from. It holds either a chosen entry or a text
/// of its own: it never chooses, completes or adds anything by itself. Change it through the
/// members below, not through those of QComboBox.
class ComboBox : public QComboBox {
    Q_OBJECT
public:
    explicit ComboBox(QWidget *parent = nullptr);

    QString Text() const { return currentText(); }
    /// As if typed. An equal text changes nothing.
    void SetText(const QString &text);

    /// The chosen entry; -1 while the text is the box's own.
    int ListIndex() const { return m_chosen ? currentIndex() : -1; }
    /// As if chosen by the user. -1 empties the text.
    void SetListIndex(int index);

    /// Later entries take their place by the alphabet, whatever their letter case.
    void SetSorted(bool sorted) { m_sorted = sorted; }
    /// Returns its place; the text and the choice stay.
    int AddItem(const QString &text);
    /// The chosen entry takes the text with it.
    void RemoveItem(int index);
    /// Other entries, none of them chosen; the text stays.
    void SetItems(const QStringList &items);

signals:
    /// The text was typed or set, not chosen.
    void Change();
    /// An entry was chosen, be it the same again.
    void Click();
    /// As FocusWatch tells them.
    void GotFocus();
    void LostFocus();

private:
    template <class Work> void KeepingTheText(Work changeEntries);

    bool m_chosen = false;
    bool m_sorted = false;
};
