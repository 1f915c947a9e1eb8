#pragma once

#include <QMdiArea>

class ToolWindow;

/// The main window's inside, where the tool windows lie in their frames.
class ChildWindows : public QMdiArea {
    Q_OBJECT
public:
    ChildWindows();

    /// It stays hidden until it is shown.
    void Add(ToolWindow *form);
    /// Whether the next first window opens maximised follows from the one that closes.
    void RememberState(ToolWindow *form) const;

    /// The hidden ones too, in the order of their opening.
    QList<ToolWindow *> Forms() const;
    /// The one in front, also while the program is not active; null when none is shown.
    ToolWindow *ActiveForm() const;
    /// Each asks its own questions. False when one stays; those behind it stay too.
    bool CloseAll();

signals:
    /// Another window may be the active one.
    void Changed();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    class Frame;
    QList<QMdiSubWindow *> ShownFrames() const;
};
