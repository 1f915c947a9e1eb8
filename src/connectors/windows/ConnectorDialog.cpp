#include "connectors/windows/ConnectorDialog.h"

#include "controls/Layouts.h"
#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "platform/Screen.h"
#include "platform/windows/HelpTopics.h"

#include <QPushButton>
#include <QVBoxLayout>

ConnectorDialog::ConnectorDialog(const QString &name, const QString &title, QWidget *owner)
    : QDialog(owner)
    , m_column(new QVBoxLayout(this))
{
    setObjectName(name);
    setWindowTitle(title);
}

QPushButton *ConnectorDialog::AddButtons(int helpTopic, const Button &ok, const Button &cancel,
                                         const Button &help)
{
    const auto make = [](const Button &button) {
        return Named(new QPushButton(button.Caption), button.Name);
    };
    QPushButton *okButton = make(ok);
    QPushButton *cancelButton = make(cancel);
    QPushButton *helpButton = make(help);
    m_column->addLayout(ButtonRow({helpButton}, {okButton, cancelButton}));
    okButton->setDefault(true);
    connect(cancelButton, &QPushButton::clicked, this, &QDialog::reject);
    HelpTopics::Offer(helpButton, helpTopic);
    return okButton;
}

void ConnectorDialog::FitToWidth(int twips)
{
    const int width = qMax(int(float(twips) / Screen::TwipsPerPixelX), minimumSizeHint().width());
    setFixedSize(width, m_column->hasHeightForWidth() ? heightForWidth(width) : sizeHint().height());
}

void ConnectorDialog::Tell(const QString &text)
{
    Questions::Tell(text, AppInfo::ProductName(), Questions::Icon::None);
}
