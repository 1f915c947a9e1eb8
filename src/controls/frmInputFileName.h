#pragma once

#include <QDialog>

class QLineEdit;

/// Asks for the address or the path of a page.
class frmInputFileName : public QDialog {
public:
    /// The entered text, empty when the user cancels. The filter holds "name|patterns" pairs.
    static QString GetFileName(const QString &sPrompt, const QString &caption, const QString &sDefText,
                               const QString &sCDFilter, QWidget *owner);

private:
    frmInputFileName(const QString &prompt, const QString &text, const QString &filter, QWidget *owner);
    void cmdSelect_Click();

    QLineEdit *m_text;
    QString m_filter;
};
