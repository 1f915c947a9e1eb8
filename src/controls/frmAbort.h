#pragma once

#include <QDialog>

#include <functional>

class QLabel;
class QPushButton;

/// Stands modally over the program while a piece of long work runs, and offers to cancel it.
/// It stops nothing itself: the work looks at Cancelled and winds itself down.
class frmAbort : public QDialog {
    Q_OBJECT
public:
    frmAbort();

    /// Shows the dialog until the work returns or throws, and answers what it answers. The
    /// work has to let events run.
    bool RunForm(const QString &sText, const QString &sTitle, const std::function<bool()> &work);
    /// Also after RunForm.
    bool Cancelled() const { return m_cancelled; }

    /// Neither Esc nor the frame ends the dialog.
    void reject() override { }

signals:
    /// For work that would not look at Cancelled for a long time.
    void CancelRequested();

private:
    void SetCancelled(bool cancelled);
    void cmdCancel_Click();

    QString m_text;
    bool m_cancelled = false;

    QLabel *lblText;
    QPushButton *cmdCancel;
};
