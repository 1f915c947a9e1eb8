#pragma once

#include "connectors/windows/ConnectorDialog.h"

struct WordTrackerAccount;

/// Asks for the account with the keyword research service, or for one of its projects. OK changes
/// the account and stores it; the answer is False when the user cancels.
class frmWordTrackerSettings : public ConnectorDialog {
    Q_OBJECT
public:
    static bool ShowCredentialSettings(QWidget *owner, WordTrackerAccount &account);
    static bool ShowProjectSelection(QWidget *owner, WordTrackerAccount &account,
                                     const QStringList &projects);

private:
    explicit frmWordTrackerSettings(QWidget *owner);

    /// Deletes the dialog.
    bool Ask(WordTrackerAccount &account, const std::function<void()> &readControls);
};
