#pragma once

#include <QDialog>

class QCalendarWidget;
class QLineEdit;

/// Lets the user pick a day in a calendar, or type it.
class frmDateSelection : public QDialog {
    Q_OBJECT
public:
    /// 0 when the user cancels.
    static double SelectedDate(QWidget *owner, const QString &instructions, double initialDate);

private:
    frmDateSelection(QWidget *owner, const QString &instructions, double initialDate);
    void ShowPickedDay();
    void TakeTypedDate();
    /// Asks until the text is a date or empty.
    QString FixDate(QString text);

    QCalendarWidget *Calendar1;
    QLineEdit *txtDate;
    bool m_correcting = false;
};
