#pragma once

#include <QDialog>

class QLineEdit;
class QListWidget;
class QPushButton;

/// The editor of the user's domains. Every change is stored at once.
class frmManageDomains : public QDialog {
    Q_OBJECT
public:
    /// Starts on the given domain; returns the one that is marked at the end, else nothing.
    static QString Edit(const QString &domain, QWidget *owner);

private:
    frmManageDomains(const QString &domain, QWidget *owner);
    void ShowDomains(const QString &marked);
    QString MarkedDomain() const;
    void EnableButtons();
    void cmdAdd_Click();
    void cmdDelete_Click();

    QLineEdit *txtDomain;
    QListWidget *lstDomains;
    QPushButton *cmdAdd;
    QPushButton *cmdDelete;
    QPushButton *cmdClose;
    bool m_startsOnSeveral;
};
