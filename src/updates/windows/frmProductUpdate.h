#pragma once

#include <QDialog>

class QPlainTextEdit;

/// Shows the update log, the newest lines first in view.
class frmProductUpdate : public QDialog {
    Q_OBJECT
public:
    explicit frmProductUpdate(QWidget *parent);

protected:
    void changeEvent(QEvent *event) override;
    void showEvent(QShowEvent *event) override;

private:
    void cmdClearLog_Click();

    QPlainTextEdit *txtDownloadSummary;
};
