#include "submitter/windows/frmLogin.h"

#include "controls/Layouts.h"
#include "controls/LinkLabel.h"
#include "core/windows/MainFormHost.h"
#include "platform/ConnectHandler.h"
#include "submitter/SubmitterLogIns.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

using namespace Qt::StringLiterals;

frmLogin::frmLogin(QWidget *owner)
    : QDialog(owner)
    , lblInfo(Named(Paragraph({}), u"lblInfo"_s))
    , txtUserName(Named(new QLineEdit, u"txtUserName"_s))
    , txtPassword(Named(new QLineEdit, u"txtPassword"_s))
    , lblSignUp(Named(new LinkLabel, u"lblSignUp"_s))
{
    Named(this, u"frmLogin"_s);
    setWindowTitle(u"Log-in"_s);
    lblInfo->setTextFormat(Qt::PlainText);
    lblInfo->setMinimumWidth(380);
    txtPassword->setEchoMode(QLineEdit::Password);
    auto *cmdOK = Named(new QPushButton(u"OK"_s), u"cmdOK"_s);
    auto *cmdCancel = Named(new QPushButton(u"Cancel"_s), u"cmdCancel"_s);

    auto *form = new QFormLayout;
    form->addRow(u"&User Name:"_s, txtUserName);
    form->addRow(u"&Password:"_s, txtPassword);
    auto *layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->setSpacing(12);
    layout->addWidget(lblInfo);
    layout->addLayout(form);
    layout->addWidget(lblSignUp);
    layout->addLayout(ButtonRow({}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);

    connect(cmdOK, &QPushButton::clicked, this, &QDialog::accept);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    ConnectHandler(lblSignUp, &LinkLabel::Click, this,
                   [this] { MainFormHost::Current().OpenURL(m_signUpAddress, true); });
}

bool frmLogin::ShowLogin(CSubmitterLogInInfo &account, const QString &signUpAddress)
{
    m_signUpAddress = signUpAddress;
    lblInfo->setText(u"%1 requires that you have an account with them in order to submit URLs. Enter the "
                     "user name and password for your account with %1 below:"_s.arg(account.Engine));
    lblSignUp->SetText(u"Set up an account with %1."_s.arg(account.Engine), true);
    lblSignUp->setHidden(signUpAddress.isEmpty());
    txtUserName->setText(account.UserName);
    txtPassword->setText(account.Password);
    if (exec() != Accepted)
        return false;
    account.UserName = txtUserName->text();
    account.Password = txtPassword->text();
    return true;
}
