#pragma once

#include <QDialog>

class QCheckBox;
class QComboBox;
class QLineEdit;
class QSpinBox;
class QVBoxLayout;
class TextBox;

/// "Internet Connection Options": the proxy, and how the connection is tested.
class RASEntryForm : public QDialog {
    Q_OBJECT
public:
    /// True when the user confirmed the settings, which are stored then.
    static bool SetConnectionParameters(bool bHadConnectionProblems);

    static constexpr int ProblemsHelpTopic = 94;
    static constexpr int OptionsHelpTopic = 192;

private:
    explicit RASEntryForm(bool hadProblems);
    void AddProxyGroup(QVBoxLayout *layout);
    void AddTestGroup(QVBoxLayout *layout);
    void AddButtons(QVBoxLayout *layout, bool hadProblems);

    void Load();
    bool Check();
    void Save() const;
    bool UsesProxy() const;
    QStringList ConfirmationPages() const;
    void cboProxyType_Click();
    void cmdOK_Click();

    QComboBox *cboProxyType;
    QLineEdit *txtProxyServer;
    QLineEdit *txtHTTPPort;
    QLineEdit *txtProxyUserName;
    QLineEdit *txtProxyUserPassword;
    TextBox *txtConfirmationPages;
    QSpinBox *txtDedicatedTimeout;
    QCheckBox *chkAutoConnect;
};
