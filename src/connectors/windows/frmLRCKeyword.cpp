#include "connectors/windows/frmLRCKeyword.h"

#include "controls/ComboBox.h"
#include "controls/Layouts.h"
#include "platform/ConnectHandler.h"
#include "platform/TextFunctions.h"
#include "platform/windows/ClosedWindow.h"
#include "platform/windows/CommonProcs.h"
#include "settings/ServiceSettings.h"

#include <QButtonGroup>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QScopeGuard>
#include <QStackedWidget>

using namespace Qt::StringLiterals;

namespace {
constexpr int HelpTopic = 421;

QLineEdit *Box(const QString &name, QLineEdit::EchoMode mode = QLineEdit::Normal)
{
    auto *box = Named(new QLineEdit, name);
    box->setEchoMode(mode);
    return box;
}

QWidget *Panel(const QString &name, const QList<std::pair<QString, QLineEdit *>> &fields)
{
    auto *panel = Named(new QWidget, name);
    auto *form = new QFormLayout(panel);
    form->setContentsMargins({});
    for (const auto &[caption, box] : fields)
        form->addRow(caption, box);
    return panel;
}
} // namespace

std::optional<ReportConnection> frmLRCKeyword::Edit(QWidget *owner,
                                                    const std::optional<ReportConnection> &connection)
{
    const auto dialog = CommonProcs::ShowModal(new frmLRCKeyword(owner, connection));
    if (!dialog || dialog->result() != Accepted)
        return {};
    return dialog->ShownConnection();
}

frmLRCKeyword::frmLRCKeyword(QWidget *owner, const std::optional<ReportConnection> &connection)
    : ConnectorDialog(u"frmLRCKeyword"_s,
                      connection ? u"Edit Loglumen Report Connection"_s : u"New Loglumen Report Connection"_s,
                      owner)
    , OptionService(new QButtonGroup(this))
    , TextAccount(Box(u"TextAccount"_s))
    , TextOndemandUser(Box(u"TextOndemandUser"_s))
    , TextOndemandPassword(Box(u"TextOndemandPassword"_s, QLineEdit::Password))
    , TextServer(Box(u"TextServer"_s))
    , TextPort(Box(u"TextPort"_s))
    , TextUser(Box(u"TextUser"_s))
    , TextPassword(Box(u"TextPassword"_s, QLineEdit::Password))
    , Connect(Named(new QPushButton(u"&Log In and refresh account options"_s), u"Connect"_s))
    , TextName(Box(u"TextName"_s))
    , ComboProfiles(Named(new QComboBox, u"ComboProfiles"_s))
    , ComboReport(Named(new ComboBox, u"ComboReport"_s))
{
    auto *halves = new QHBoxLayout;
    m_column->addLayout(halves);
    for (const auto build : {&frmLRCKeyword::BuildLogInFrame, &frmLRCKeyword::BuildOptionFrames}) {
        auto *half = new QVBoxLayout;
        halves->addLayout(half, 1);
        (this->*build)(half);
    }
    QPushButton *Finish = AddButtons(HelpTopic, {u"Finish"_s, u"&Save"_s}, {u"Cancel"_s, u"&Cancel"_s},
                                     {u"Help"_s, u"&Help"_s});
    ConnectHandler(Finish, &QPushButton::clicked, this, &frmLRCKeyword::Finish_Click);
    ConnectHandler(Connect, &QPushButton::clicked, this, &frmLRCKeyword::Connect_Click);
    FitToWidth(10800);

    TextPort->setText(u"7099"_s);
    OptionService->button(OnDemand)->setChecked(true);
    if (connection && connection->Unreadable.isEmpty())
        ShowConnection(*connection);
}

void frmLRCKeyword::BuildLogInFrame(QVBoxLayout *column)
{
    QVBoxLayout *frame = AddGroup(column, u"FrameLogIn"_s, u"Log In"_s);
    frame->addWidget(Paragraph(
        u"Provide the information you use to log into your Loglumen On Demand or software account. "_s));
    for (const QString &caption : {u"Loglumen &On Demand account"_s, u"Loglumen &Software account"_s}) {
        const int index = int(OptionService->buttons().size());
        auto *option = Named(new QRadioButton(caption), u"OptionService(%1)"_s.arg(index));
        OptionService->addButton(option, index);
        frame->addWidget(option);
    }

    auto *panels = new QStackedWidget;
    panels->addWidget(Panel(u"FrameOnDemand"_s,
                            {{u"&Account"_s, TextAccount},
                             {u"&Username"_s, TextOndemandUser},
                             {u"Pass&word"_s, TextOndemandPassword}}));
    panels->addWidget(Panel(u"FrameSoftware"_s,
                            {{u"S&erver"_s, TextServer},
                             {u"P&ort"_s, TextPort},
                             {u"&Username"_s, TextUser},
                             {u"Pass&word"_s, TextPassword}}));
    connect(OptionService, &QButtonGroup::idToggled, panels,
            [this, panels] { panels->setCurrentIndex(OptionService->checkedId()); });
    frame->addWidget(panels, 1);
    frame->addWidget(Connect);
}

void frmLRCKeyword::BuildOptionFrames(QVBoxLayout *column)
{
    QVBoxLayout *name = AddGroup(column, u"FrameName"_s, u"Loglumen Report Connection"_s);
    name->addWidget(
        Paragraph(u"Provide a short name or description to summarize this Report Connection setting."_s));
    name->addWidget(LabelAbove(TextName, u"Enter a short &Name/Description"_s));
    name->addWidget(TextName);

    QVBoxLayout *options = AddGroup(column, u"FrameOptions"_s, u"Account Options"_s);
    options->addWidget(Paragraph(
        u"Click the \"Log In and refresh account options\" button to refresh your available options."_s));
    options->addWidget(LabelAbove(ComboProfiles, u"Select an available &Profile"_s));
    options->addWidget(ComboProfiles);
    options->addWidget(LabelAbove(ComboReport, u"Select a &Report (or enter a custom report id)"_s));
    options->addWidget(ComboReport);
}

void frmLRCKeyword::ShowConnection(const ReportConnection &connection)
{
    const bool onDemand = !connection.Account.isEmpty();
    OptionService->button(onDemand ? OnDemand : Software)->setChecked(true);
    TextAccount->setText(connection.Account);
    (onDemand ? TextOndemandUser : TextUser)->setText(connection.User);
    (onDemand ? TextOndemandPassword : TextPassword)->setText(connection.Pass);
    if (!onDemand) {
        TextServer->setText(connection.Server);
        TextPort->setText(connection.Port);
    }
    TextName->setText(connection.Name);
    m_savedReportName = connection.ReportName;
    FillInComboProfile({{connection.ProfileName, connection.Profile}});
}

void frmLRCKeyword::Connect_Click()
{
    if (!IsServiceSet())
        return;
    const QPointer<frmLRCKeyword> dialog(this);
    Connect->setEnabled(false);
    const auto idleAgain = qScopeGuard([dialog] {
        if (dialog)
            dialog->Connect->setEnabled(true);
    });
    FillInComboProfile({});
    const auto profiles = ReportServer::FetchProfiles(ShownConnection(), ClosedWindow(this));
    if (dialog && profiles)
        FillInComboProfile(*profiles);
}

void frmLRCKeyword::Finish_Click()
{
    if (!IsServiceSet())
        return;
    const ReportConnection shown = ShownConnection();
    const std::pair<bool, QString> missing[] = {
        {IsOnDemand() && shown.Account.isEmpty(), u"You must provide an Account"_s},
        {shown.Server.isEmpty(), u"You must provide a Server"_s},
        {shown.Port.isEmpty(), u"You must provide a Port"_s},
        {shown.User.isEmpty(), u"You must provide a Username"_s},
        {shown.Name.isEmpty(), u"You must provide a Name"_s},
        {shown.ProfileName.isEmpty(), u"You must select a Profile"_s},
        {shown.ReportName.isEmpty(), u"You must select a Report"_s},
    };
    for (const auto &[isMissing, message] : missing) {
        if (isMissing)
            return Tell(message);
    }
    accept();
}

void frmLRCKeyword::FillInComboProfile(const QList<ReportServer::Choice> &profiles)
{
    ComboProfiles->clear();
    ComboReport->SetItems({});
    ComboReport->SetListIndex(-1);
    if (profiles.isEmpty())
        return;
    for (const ReportServer::Choice &profile : profiles)
        ComboProfiles->addItem(profile.Name, profile.Id);

    int chosen = m_savedReportName ? -1 : 0;
    for (const ReportServer::Choice &report : ReportServer::KeywordReports()) {
        const int index = ComboReport->AddItem(report.Name);
        if (m_savedReportName
            && TextFunctions::SameText(TextFunctions::Trim(*m_savedReportName), report.Name))
            chosen = index;
    }
    if (chosen >= 0)
        ComboReport->SetListIndex(chosen);
    else
        ComboReport->SetText(*m_savedReportName);
}

bool frmLRCKeyword::IsOnDemand() const
{
    return OptionService->checkedId() == OnDemand;
}

ReportConnection frmLRCKeyword::ShownConnection() const
{
    const bool onDemand = IsOnDemand();
    const int report = ComboReport->ListIndex();
    return {.Name = TextName->text(),
            .Account = onDemand ? TextAccount->text() : QString(),
            .Server = onDemand ? LoglumenAccess::Load().OnDemandHost : TextServer->text(),
            .Port = onDemand ? u"80"_s : TextPort->text(),
            .User = (onDemand ? TextOndemandUser : TextUser)->text(),
            .Pass = (onDemand ? TextOndemandPassword : TextPassword)->text(),
            .Profile = ComboProfiles->currentData().toString(),
            .ProfileName = ComboProfiles->currentText(),
            .Template = ReportServer::KeywordTemplate.toString(),
            .TemplateName = ReportServer::KeywordTemplate.toString(),
            .Report = report < 0 ? ComboReport->Text() : ReportServer::KeywordReports().at(report).Id,
            .ReportName = ComboReport->Text()};
}

bool frmLRCKeyword::IsServiceSet() const
{
    if (!ShownConnection().Server.isEmpty() || !IsOnDemand())
        return true;
    Tell(u"First enter the server of the On Demand service in the Application Settings, tab 6."_s);
    return false;
}
