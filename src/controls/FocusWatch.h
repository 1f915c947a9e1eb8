#pragma once

#include <QObject>
#include <QPointer>

/// Tells when the user goes to a control, or on from it to another one. Menus, drop-down lists,
/// dialogs and other programs borrow the focus only and count for nothing. Both signals come
/// after the change of focus, so their handlers may open a box or move the focus again.
class FocusWatch : public QObject {
    Q_OBJECT
public:
    /// Belongs to the control, and takes the control's parts for the control.
    explicit FocusWatch(QWidget *control);

signals:
    /// Only from another control of its form, so not when the form opens or comes to the front.
    void GotFocus();
    /// Not when its form has closed, nor when the handler of another watch takes the focus away.
    void LostFocus();

private:
    void FocusChanged(QWidget *now);
    bool Holds(const QWidget *widget) const;
    void Announce(void (FocusWatch::*signal)());

    QWidget *m_control;
    QPointer<QWidget> m_lastFocused;
};
