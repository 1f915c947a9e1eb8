#pragma once

#include <QPointer>
#include <QString>
#include <QStringList>

#include <memory>

class QFileDialog;
class QWidget;

namespace CommonProcs {

/// A box with buttons of one's own, as Questions shows it.
class CustomMessageBox {
public:
    QString CheckBoxText; ///< empty: no check box
    bool CheckBoxValue = false;

    /// The button from 1; 0 when the box was closed otherwise.
    int ShowCustom(const QString &message, const QString &title, const QStringList &captions);
};

/// Shows the dialog until it ends. Null when it went meanwhile, together with its owner.
template <class Dialog> std::unique_ptr<Dialog> ShowModal(Dialog *dialog)
{
    const QPointer<Dialog> shown(dialog);
    dialog->exec();
    return std::unique_ptr<Dialog>(shown.data());
}

/// The chosen folder, empty when the user cancels.
QString BrowseForFolder(const QString &startFolder, QWidget *owner, const QString &title);
/// Shows dates whole, and names in the room that is left.
void FitColumns(QFileDialog *dialog);
/// The typed text, empty when the user cancels.
QString InputBox(QWidget *owner, const QString &prompt, const QString &title,
                 const QString &defaultText = {});
/// The filter of a file dialog, made of the program's "name|patterns|name|patterns".
QString FileDialogFilter(const QString &filter);
/// Shows the window in front, restored when it was minimised.
void ActivateForm(QWidget *window);
/// Centres a dialog over its owner, within the screen.
void PositionForm(QWidget *window, const QWidget *owner);
} // namespace CommonProcs
