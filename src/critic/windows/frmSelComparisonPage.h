#pragma once

#include <QDialog>

class QLineEdit;
class QPushButton;

/// Asks for one page to compare with.
class frmSelComparisonPage : public QDialog {
    Q_OBJECT
public:
    /// A whole address or an existing file; empty when the user cancels.
    static QString GetComparisonPage(QWidget *owner);

private:
    explicit frmSelComparisonPage(QWidget *owner);
    void cmdSelect_Click();
    void cmdOK_Click();

    QLineEdit *txtPage;
    QPushButton *cmdOK;
};
