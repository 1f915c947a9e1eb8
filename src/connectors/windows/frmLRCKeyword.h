#pragma once

#include "connectors/ReportServer.h"
#include "connectors/windows/ConnectorDialog.h"

class ComboBox;
class QButtonGroup;
class QComboBox;
class QLineEdit;

/// Makes or changes one report connection. Storing it is the caller's part.
class frmLRCKeyword : public ConnectorDialog {
    Q_OBJECT
public:
    /// Without a connection a new one is made. Nothing when the user cancels.
    static std::optional<ReportConnection> Edit(QWidget *owner,
                                                const std::optional<ReportConnection> &connection);

private:
    enum Service { OnDemand, Software };

    frmLRCKeyword(QWidget *owner, const std::optional<ReportConnection> &connection);
    void BuildLogInFrame(QVBoxLayout *column);
    void BuildOptionFrames(QVBoxLayout *column);
    void ShowConnection(const ReportConnection &connection);

    void Connect_Click();
    void Finish_Click();

    void FillInComboProfile(const QList<ReportServer::Choice> &profiles);
    bool IsOnDemand() const;
    ReportConnection ShownConnection() const;
    /// Tells the user when the hosted service is chosen and has no address.
    bool IsServiceSet() const;

    std::optional<QString> m_savedReportName;
    QButtonGroup *OptionService;
    QLineEdit *TextAccount;
    QLineEdit *TextOndemandUser;
    QLineEdit *TextOndemandPassword;
    QLineEdit *TextServer;
    QLineEdit *TextPort;
    QLineEdit *TextUser;
    QLineEdit *TextPassword;
    QPushButton *Connect;
    QLineEdit *TextName;
    QComboBox *ComboProfiles;
    ComboBox *ComboReport;
};
