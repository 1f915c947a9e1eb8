#pragma once

#include <QDialog>

class QPushButton;
class QVBoxLayout;

/// What the dialogs of the connectors share: a column of controls above three buttons.
class ConnectorDialog : public QDialog {
    Q_OBJECT
protected:
    struct Button {
        QString Name;
        QString Caption;
    };

    ConnectorDialog(const QString &name, const QString &title, QWidget *owner);

    /// Ends the building. The answer is the default button, which does nothing yet.
    QPushButton *AddButtons(int helpTopic, const Button &ok = {QStringLiteral("cmdOK"), QStringLiteral("OK")},
                            const Button &cancel = {QStringLiteral("cmdCancel"), QStringLiteral("Cancel")},
                            const Button &help = {QStringLiteral("cmdHelp"), QStringLiteral("Help")});
    /// As high as its texts need at that width.
    void FitToWidth(int twips);
    static void Tell(const QString &text);

    QVBoxLayout *const m_column;
};
