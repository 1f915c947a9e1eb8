#pragma once

#include "connectors/windows/ConnectorDialog.h"

class QLineEdit;

/// Asks for the user's key to the web API of a search engine.
class frmGoogleAPI : public ConnectorDialog {
    Q_OBJECT
public:
    explicit frmGoogleAPI(QWidget *owner);

private:
    void cmdOK_Click();

    QLineEdit *txtLicKey;
};
