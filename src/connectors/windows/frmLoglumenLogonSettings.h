#pragma once

#include "connectors/windows/ConnectorDialog.h"

/// The settings of the log-analysis product, without the others.
class frmLoglumenLogonSettings : public ConnectorDialog {
    Q_OBJECT
public:
    explicit frmLoglumenLogonSettings(QWidget *owner);
};
