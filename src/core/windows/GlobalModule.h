#pragma once

#include "core/GlobalModule.h"

#include <QList>
#include <QMdiArea>

class QColor;
class QComboBox;
class QListWidget;
class QPalette;

namespace GlobalModule {

/// Pixels of a length that the windows' descriptions give in twips.
constexpr int PixelsFromTwips(double twips)
{
    return int(twips / 15 + 0.5);
}

/// The program's window with the child windows; null in a program without one.
QWidget *MainWindow();
/// The main window, its child windows and all other windows, the last loaded first.
QList<QWidget *> LoadedForms();
/// A loaded window of that class.
template <class Form> Form *FindLoadedForm()
{
    const auto forms = LoadedForms();
    for (QWidget *form : forms)
        if (auto *found = qobject_cast<Form *>(form))
            return found;
    return nullptr;
}
/// What shows, hides and closes a form: its frame within the main window, else itself.
QWidget *FormFrame(QWidget *form);

enum class Arrangement { Cascade = 0, TileHorizontally = 1, TileVertically = 2, ArrangeIcons = 3 };
/// No window becomes smaller than its least size: they overlap instead.
void ArrangeMDI(QMdiArea *area, Arrangement arrangement);
/// While disabled, nothing closes the window, neither its frame nor a call of close().
void EnableCloseButton(QWidget *window, bool enable);

/// Makes the drop-down list as wide as its widest entry.
void FitComboDropDownWidth(QComboBox *box);
void SelectComboItem(QComboBox *box, const QString &text);
/// Scrolls the item to the top of the list.
void MAKEINDEXVISIBLE(QListWidget *list, int index);

/// A colour as the windows' descriptions write it: 00BBGGRR, or a system colour by its
/// number with the top bit set.
QColor ResolveColor(quint32 color, const QPalette &palette);
} // namespace GlobalModule
