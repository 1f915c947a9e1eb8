#pragma once

#include <QDialog>

struct CSubmitterLogInInfo;
class LinkLabel;
class QLabel;
class QLineEdit;

/// Asks for the user's account with a submission site.
class frmLogin : public QDialog {
    Q_OBJECT
public:
    explicit frmLogin(QWidget *owner);

    /// True after OK: then the account holds the entries.
    bool ShowLogin(CSubmitterLogInInfo &account, const QString &signUpAddress);

private:
    QString m_signUpAddress;
    QLabel *lblInfo;
    QLineEdit *txtUserName;
    QLineEdit *txtPassword;
    LinkLabel *lblSignUp;
};
