#pragma once

#include "connectors/ReportConnection.h"
#include "connectors/windows/ConnectorDialog.h"

class QComboBox;

/// Imports the keywords that brought visitors, and keeps the connections to the reports of them.
class frmLRCImport : public ConnectorDialog {
    Q_OBJECT
public:
    /// Each keyword ends with CR LF. Empty when nothing was imported.
    static QString GetKeywords(QWidget *owner);

private:
    explicit frmLRCImport(QWidget *owner);
    void BuildConnectionsFrame();

    void Form_Activate();
    void ServerNew_Click();
    void ServerEdit_Click();
    void ServerRemove_Click();
    void cmdImport_Click();

    /// Tells the user when none is.
    bool IsServerSelected();
    /// A place behind the last connection makes a new one.
    void EditServer(int index);
    void SaveServerList(const QList<ReportConnection> &connections, int selected);
    void LoadServerList();

    QList<ReportConnection> m_connections;
    QString m_keywords;
    QComboBox *ComboServers;
    QComboBox *ComboDate;
    QWidget *Frame1 = nullptr;
    QPushButton *cmdImport = nullptr;
};
