#include "controls/ComboBox.h"

#include "controls/FocusWatch.h"

#include <QLineEdit>

ComboBox::ComboBox(QWidget *parent)
    : QComboBox(parent)
{
    setEditable(true);
    setInsertPolicy(NoInsert);
    setCompleter(nullptr);
    // A long entry must not widen the window.
    setSizeAdjustPolicy(AdjustToMinimumContentsLengthWithIcon);
    setMinimumContentsLength(20);
    // Qt would choose the entry that equals a typed text as soon as the focus goes anywhere.
    disconnect(lineEdit(), &QLineEdit::editingFinished, this, nullptr);

    connect(lineEdit(), &QLineEdit::textEdited, this, [this] {
        m_chosen = false;
        emit Change();
    });
    connect(this, &QComboBox::activated, this, &ComboBox::SetListIndex);
    const auto *focus = new FocusWatch(this);
    connect(focus, &FocusWatch::GotFocus, this, &ComboBox::GotFocus);
    connect(focus, &FocusWatch::LostFocus, this, &ComboBox::LostFocus);
}

void ComboBox::SetText(const QString &text)
{
    if (text == Text())
        return;
    m_chosen = false;
    setEditText(text);
    emit Change();
}

void ComboBox::SetListIndex(int index)
{
    setCurrentIndex(index);
    m_chosen = currentIndex() >= 0;
    if (m_chosen)
        emit Click();
}

/// Qt takes the first entry that comes, and the neighbour of one that goes, into the text.
template <class Work> void ComboBox::KeepingTheText(Work changeEntries)
{
    const QString text = Text();
    const int cursor = lineEdit()->cursorPosition();
    const QSignalBlocker quiet(this);
    changeEntries();
    if (m_chosen)
        return;
    setCurrentIndex(-1);
    setEditText(text);
    lineEdit()->setCursorPosition(cursor);
}

int ComboBox::AddItem(const QString &text)
{
    int place = count();
    while (m_sorted && place > 0 && itemText(place - 1).compare(text, Qt::CaseInsensitive) > 0)
        --place;
    KeepingTheText([&] { insertItem(place, text); });
    return place;
}

void ComboBox::RemoveItem(int index)
{
    if (m_chosen && index == currentIndex())
        SetListIndex(-1);
    KeepingTheText([&] { removeItem(index); });
}

void ComboBox::SetItems(const QStringList &items)
{
    QStringList entries = items;
    if (m_sorted)
        entries.sort(Qt::CaseInsensitive);
    m_chosen = false;
    KeepingTheText([&] {
        clear();
        addItems(entries);
    });
}
