#include "connection/windows/RASEntryForm.h"

#include "connection/DedicatedLine.h"
#include "controls/Layouts.h"
#include "controls/TextBox.h"
#include "core/windows/GlobalModule.h"
#include "download/ProxySettings.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/Proxy.h"
#include "platform/TextFunctions.h"
#include "platform/windows/CommonProcs.h"
#include "platform/windows/HelpTopics.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QNetworkProxyFactory>
#include <QPushButton>
#include <QSpinBox>
#include <QUrl>

using namespace Qt::StringLiterals;

namespace {
const QString ProxyInitializedKey = u"ProxyInitialized"_s;

/// The stored proxy; until the user has confirmed one, that of the desktop.
ProxySettings ProposedProxy()
{
    ProxySettings proxy = ProxySettings::Read();
    if (!proxy.Server.isEmpty()
        || TextFunctions::LeadingInt(CommonProcs::GetConnectionSetting(ProxyInitializedKey)) != 0)
        return proxy;
    const QNetworkProxy desktop =
        QNetworkProxyFactory::systemProxyForQuery(QNetworkProxyQuery(QUrl(u"http://example.com/"_s)))
            .value(0);
    proxy.Kind = desktop.type() == QNetworkProxy::Socks5Proxy ? Proxy::Socks5 : Proxy::StandardProxy;
    proxy.Server = desktop.hostName();
    proxy.Port = desktop.port();
    proxy.User = desktop.user();
    proxy.Password = desktop.password();
    return proxy;
}

bool Refuse(QWidget *control, const QString &text)
{
    control->setFocus();
    Questions::Tell(text, control->window()->windowTitle(), Questions::Icon::Warning);
    return false;
}
} // namespace

bool RASEntryForm::SetConnectionParameters(bool bHadConnectionProblems)
{
    const auto dialog = CommonProcs::ShowModal(new RASEntryForm(bHadConnectionProblems));
    return dialog && dialog->result() == Accepted;
}

RASEntryForm::RASEntryForm(bool hadProblems)
    : QDialog(GlobalModule::MainWindow())
    , cboProxyType(Named(new QComboBox, u"cboProxyType"_s))
    , txtProxyServer(Named(new QLineEdit, u"txtProxyServer"_s))
    , txtHTTPPort(Named(new QLineEdit, u"txtHTTPPort"_s))
    , txtProxyUserName(Named(new QLineEdit, u"txtProxyUserName"_s))
    , txtProxyUserPassword(Named(new QLineEdit, u"txtProxyUserPassword"_s))
    , txtConfirmationPages(Named(new TextBox, u"txtConfirmationPages"_s))
    , txtDedicatedTimeout(Named(new QSpinBox, u"txtDedicatedTimeout"_s))
    , chkAutoConnect(Named(new QCheckBox(u"&Always connect automatically as needed without prompting."_s),
                           u"chkAutoConnect"_s))
{
    Named(this, u"RASEntryForm"_s)->setWindowTitle(u"Internet Connection Options"_s);
    auto *layout = new QVBoxLayout(this);
    layout->setSpacing(12);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    if (hadProblems) {
        layout->addWidget(Paragraph(u"The Internet could not be reached. Connect this computer to the "
                                    "network, or correct the settings below, and continue."_s));
        chkAutoConnect->setText(u"&Do not prompt again."_s);
    }
    AddProxyGroup(layout);
    AddTestGroup(layout);
    AddButtons(layout, hadProblems);
    Localisation::ApplyFormFonts(this);
    Load();
}

void RASEntryForm::AddProxyGroup(QVBoxLayout *layout)
{
    // In the order of Proxy::ProxyKind.
    cboProxyType->addItems({u"No Proxy"_s, u"Socks 4"_s, u"Socks 5"_s, u"Standard Proxy and/or Firewall"_s});
    ConnectHandler(cboProxyType, &QComboBox::currentIndexChanged, this, &RASEntryForm::cboProxyType_Click);
    txtProxyServer->setMinimumWidth(250);
    txtHTTPPort->setMaximumWidth(70);
    txtProxyUserPassword->setEchoMode(QLineEdit::Password);

    auto *form = new QFormLayout;
    AddGroup(layout, u"fraProxy"_s, u"Proxy"_s)->addLayout(form);
    form->addRow(u"&Type:"_s, cboProxyType);
    form->addRow(LabelFor(txtProxyServer, u"&Server:"_s),
                 BoxRow(txtProxyServer, {LabelFor(txtHTTPPort, u"&Port:"_s), txtHTTPPort}));
    form->addRow(u"&User name:"_s, txtProxyUserName);
    form->addRow(u"Pass&word:"_s, txtProxyUserPassword);
}

void RASEntryForm::AddTestGroup(QVBoxLayout *layout)
{
    txtConfirmationPages->setTabChangesFocus(true);
    txtConfirmationPages->setLineWrapMode(QPlainTextEdit::NoWrap);
    txtConfirmationPages->setFixedHeight(fontMetrics().lineSpacing() * (DedicatedLine::MostPages + 1));
    txtConfirmationPages->setPlaceholderText(u"None: the connection is taken for granted."_s);
    txtDedicatedTimeout->setRange(1, DedicatedLine::LongestTimeout);
    txtDedicatedTimeout->setSuffix(u" seconds"_s);

    QVBoxLayout *group = AddGroup(layout, u"fraTest"_s, u"Connection Test"_s);
    group->addWidget(
        LabelFor(txtConfirmationPages, u"Before going online, &reach one of these pages (up to three):"_s));
    group->addWidget(txtConfirmationPages);
    auto *row = new QHBoxLayout;
    group->addLayout(row);
    row->addWidget(LabelFor(txtDedicatedTimeout, u"Time-out for &each page:"_s));
    row->addWidget(txtDedicatedTimeout);
    row->addStretch();
    group->addWidget(chkAutoConnect);
}

void RASEntryForm::AddButtons(QVBoxLayout *layout, bool hadProblems)
{
    auto *cmdOK = hadProblems ? Named(new QPushButton(u"&Continue"_s), u"cmdOK"_s)
                              : Named(new QPushButton(u"OK"_s), u"cmdOK"_s, 3302);
    auto *cmdCancel = Named(new QPushButton(u"Cancel"_s), u"cmdCancel"_s);
    auto *cmdHelp = Named(new QPushButton(u"&Help"_s), u"cmdHelp"_s);
    layout->addLayout(ButtonRow({cmdHelp}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);

    ConnectHandler(cmdOK, &QPushButton::clicked, this, &RASEntryForm::cmdOK_Click);
    connect(cmdCancel, &QPushButton::clicked, this, &QDialog::reject);
    HelpTopics::Offer(cmdHelp, hadProblems ? ProblemsHelpTopic : OptionsHelpTopic);
}

void RASEntryForm::Load()
{
    const ProxySettings proxy = ProposedProxy();
    cboProxyType->setCurrentIndex(proxy.Server.isEmpty() ? Proxy::NoProxy : proxy.Kind);
    txtProxyServer->setText(proxy.Server);
    txtHTTPPort->setText(proxy.Port > 0 ? QString::number(proxy.Port) : QString());
    txtProxyUserName->setText(proxy.User);
    txtProxyUserPassword->setText(proxy.Password);
    cboProxyType_Click();

    const DedicatedLine line = DedicatedLine::Read();
    txtConfirmationPages->SetText(line.ConfirmationPages.join(u'\n'));
    txtDedicatedTimeout->setValue(line.Timeout);
    chkAutoConnect->setChecked(line.AutoConnect);
}

bool RASEntryForm::Check()
{
    if (UsesProxy() && txtProxyServer->text().trimmed().isEmpty())
        return Refuse(txtProxyServer, u"Please enter the name or the address of the proxy server."_s);
    if (UsesProxy() && txtHTTPPort->text().toUShort() == 0)
        return Refuse(txtHTTPPort, u"Please enter the port of the proxy server, a number from 1 to 65535."_s);
    if (ConfirmationPages().size() > DedicatedLine::MostPages)
        return Refuse(txtConfirmationPages, u"Please enter no more than three pages."_s);
    return true;
}

void RASEntryForm::Save() const
{
    ProxySettings{.Server = txtProxyServer->text().trimmed(),
                  .Port = txtHTTPPort->text().toUShort(),
                  .Kind = UsesProxy() ? cboProxyType->currentIndex() : Proxy::NoProxy,
                  .User = txtProxyUserName->text(),
                  .Password = txtProxyUserPassword->text(),
                  .ConnectionPreference = u"DEDICATED"_s}
        .Write();
    CommonProcs::SetConnectionSetting(ProxyInitializedKey, u"1"_s);
    DedicatedLine{.ConfirmationPages = ConfirmationPages(),
                  .Timeout = txtDedicatedTimeout->value(),
                  .AutoConnect = chkAutoConnect->isChecked()}
        .Write();
}

bool RASEntryForm::UsesProxy() const
{
    return cboProxyType->currentIndex() > Proxy::NoProxy;
}

QStringList RASEntryForm::ConfirmationPages() const
{
    QStringList pages = txtConfirmationPages->Text().simplified().split(u' ', Qt::SkipEmptyParts);
    for (QString &page : pages)
        page = GlobalModule::EnsureHttpPrefix(page);
    return pages;
}

void RASEntryForm::cboProxyType_Click()
{
    for (QLineEdit *box : {txtProxyServer, txtHTTPPort, txtProxyUserName, txtProxyUserPassword})
        box->setEnabled(UsesProxy());
}

void RASEntryForm::cmdOK_Click()
{
    if (!Check())
        return;
    Save();
    accept();
}
