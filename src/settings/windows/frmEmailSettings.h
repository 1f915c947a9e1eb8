#pragma once

#include "missions/EmailSettings.h"

#include <QDialog>

class QCheckBox;
class QLineEdit;
class QPushButton;
class TextBox;

/// Edits how a mission mails its reports. Only OK, after a look at the entries, changes
/// what Settings answers.
class frmEmailSettings : public QDialog {
    Q_OBJECT
public:
    frmEmailSettings(DefaultEmailTemplate::Kind kind, const EmailSettings &settings, QWidget *hostForm);

    const EmailSettings &Settings() const { return m_settings; }

private:
    void cmdOK_Click();
    void cmdSelectTemplate_Click();
    void cmdEditTemplate_Click();
    void chkRequiresAuthentication_Click();

    QWidget *BuildSettings();
    void Show();
    bool ValidateFields();
    bool ValidateTemplate();
    bool ConfirmMissingSubject();

    DefaultEmailTemplate::Kind m_kind;
    EmailSettings m_settings;

    QLineEdit *txtSender;
    TextBox *txtRecipients;
    TextBox *txtBCC;
    QLineEdit *txtSubject;
    QLineEdit *txtEmailTemplate;
    QPushButton *cmdSelectTemplate;
    QPushButton *cmdEditTemplate;
    QLineEdit *txtServer;
    QCheckBox *chkRequiresAuthentication;
    QLineEdit *txtUserName;
    QLineEdit *txtPassword;
};
