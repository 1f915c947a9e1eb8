#pragma once

#include <QString>

class QWidget;

/// What child windows and dialogs ask of the main window, which lies above them. A program
/// without one uses this base, which does nothing.
class MainFormHost {
public:
    virtual ~MainFormHost() = default;

    /// Takes a new child window into the frame; called at the end of its building.
    virtual void InitChildForm(QWidget * /*form*/) { }
    /// The child window closes.
    virtual void FinalizeChildForm(QWidget * /*form*/) { }

    /// The chosen file, empty when the user cancels. The filter is made of pairs of a
    /// description and a pattern, all separated by "|".
    virtual QString GetOpenFilename(const QString & /*folder*/, const QString & /*extension*/,
                                    const QString & /*filter*/, const QString & /*title*/)
    {
        return {};
    }
    /// Shows a web page or a local file in the user's browser.
    virtual bool OpenURL(const QString & /*address*/, bool /*openNew*/) { return false; }

    virtual void InitToolbar(bool /*visible*/) { }
    virtual void ShowListMenuBar(bool /*visible*/) { }

    static MainFormHost &Current();
    /// Null brings the base back.
    static void SetCurrent(MainFormHost *host);
};
