#include "connectors/windows/frmLRCImport.h"

#include "connectors/ReportServer.h"
#include "connectors/windows/frmLRCKeyword.h"
#include "controls/Layouts.h"
#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "platform/windows/ClosedWindow.h"
#include "platform/windows/CommonProcs.h"

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QScopeGuard>
#include <QTimer>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;

namespace {
constexpr int HelpTopic = 420;
}

QString frmLRCImport::GetKeywords(QWidget *owner)
{
    const auto dialog = CommonProcs::ShowModal(new frmLRCImport(owner));
    return dialog ? dialog->m_keywords : QString();
}

frmLRCImport::frmLRCImport(QWidget *owner)
    : ConnectorDialog(u"frmLRCImport"_s, u"Import Loglumen Keywords"_s, owner)
    , ComboServers(Named(new QComboBox, u"ComboServers"_s))
    , ComboDate(Named(new QComboBox, u"ComboDate"_s))
{
    m_column->addWidget(
        Paragraph(u"Import keywords from an existing Loglumen report.  This is useful for reporting your "
                  "rankings for the keywords your site has received traffic for during the date range "
                  "specified."_s));
    BuildConnectionsFrame();
    QVBoxLayout *options = AddGroup(m_column, u"Frame2"_s, u"Loglumen Report Options"_s);
    options->addWidget(LabelFor(ComboDate, u"Select a &date range"_s));
    options->addWidget(ComboDate);
    cmdImport = AddButtons(HelpTopic, {u"cmdImport"_s, u"&Import"_s}, {u"Cancel"_s, u"&Cancel"_s},
                           {u"Help"_s, u"&Help"_s});
    ConnectHandler(cmdImport, &QPushButton::clicked, this, &frmLRCImport::cmdImport_Click);
    FitToWidth(6600);

    for (const ReportServer::Choice &range : ReportServer::DateRangeMacros())
        ComboDate->addItem(range.Name, range.Id);
    ComboDate->setCurrentText(u"Last 30 Days"_s);
    LoadServerList();
    QTimer::singleShot(0, this, [this] { Handlers::Guard([this] { Form_Activate(); }); });
}

void frmLRCImport::BuildConnectionsFrame()
{
    QVBoxLayout *frame = AddGroup(m_column, u"Frame1"_s, u"Loglumen Report Connections"_s);
    Frame1 = frame->parentWidget();
    frame->addWidget(LabelFor(ComboServers, u"Select an existing &Loglumen Report Connection"_s));
    frame->addWidget(ComboServers);

    const auto button = [this](const QString &name, const QString &caption, void (frmLRCImport::*handler)()) {
        auto *made = Named(new QPushButton(caption), name);
        ConnectHandler(made, &QPushButton::clicked, this, handler);
        return made;
    };
    frame->addLayout(ButtonRow({button(u"ServerNew"_s, u"&New"_s, &frmLRCImport::ServerNew_Click),
                                button(u"ServerEdit"_s, u"&Edit"_s, &frmLRCImport::ServerEdit_Click),
                                button(u"ServerRemove"_s, u"&Remove"_s, &frmLRCImport::ServerRemove_Click)},
                               {}));
    frame->addWidget(Hint(u"Use the New, Edit, and Remove buttons to create, edit, or delete connections to "
                          "a Loglumen report"_s));
}

void frmLRCImport::Form_Activate()
{
    if (m_connections.isEmpty()
        && Questions::Confirm(
            u"You do not have a configured Loglumen Report Connection.  You must use the \"New\" button to "
            "create a Loglumen Report Connection before you can import keywords from a Loglumen report."
            "\r\n\r\nDo you want to create a new Loglumen Report Connection now?"_s,
            windowTitle()))
        ServerNew_Click();
}

void frmLRCImport::ServerNew_Click()
{
    EditServer(int(m_connections.size()));
}

void frmLRCImport::ServerEdit_Click()
{
    if (IsServerSelected())
        EditServer(ComboServers->currentIndex());
}

void frmLRCImport::ServerRemove_Click()
{
    if (!IsServerSelected()
        || !Questions::Confirm(u"Are you sure you want to remove the '%1' Loglumen Report Connection?"_s.arg(
                                   ComboServers->currentText()),
                               AppInfo::ProductName()))
        return;
    QList<ReportConnection> connections = m_connections;
    connections.removeAt(ComboServers->currentIndex());
    SaveServerList(connections, 0);
}

void frmLRCImport::cmdImport_Click()
{
    if (!IsServerSelected())
        return;
    const QPointer<frmLRCImport> dialog(this);
    const auto setWaiting = [dialog](bool waiting) {
        GlobalModule::SetStatus(waiting ? u"Downloading keywords from Loglumen"_s : QString());
        if (!dialog)
            return;
        dialog->Frame1->setEnabled(!waiting);
        dialog->cmdImport->setEnabled(!waiting);
        if (!waiting)
            dialog->cmdImport->setFocus();
    };
    setWaiting(true);
    const auto idleAgain = qScopeGuard([&] { setWaiting(false); });
    const auto keywords =
        ReportServer::FetchKeywords(m_connections.value(ComboServers->currentIndex()),
                                    ComboDate->currentData().toString(), ClosedWindow(this));
    if (!keywords || !dialog)
        return;
    for (const QString &keyword : *keywords)
        m_keywords += keyword + u"\r\n"_s;
    if (keywords->isEmpty())
        Tell(u"This report contains no keywords"_s);
    accept();
}

bool frmLRCImport::IsServerSelected()
{
    if (ComboServers->currentIndex() >= 0)
        return true;
    Tell(u"Please select a Loglumen Report Connection or create a new one"_s);
    return false;
}

void frmLRCImport::EditServer(int index)
{
    const bool isNew = index == m_connections.size();
    const auto edited = frmLRCKeyword::Edit(this, isNew ? std::nullopt : std::optional(m_connections[index]));
    if (!edited)
        return;
    QList<ReportConnection> connections = m_connections;
    if (isNew)
        connections.append(*edited);
    else
        connections[index] = *edited;
    SaveServerList(connections, index);
}

/// The dialog shows what is stored, so also after a save that failed.
void frmLRCImport::SaveServerList(const QList<ReportConnection> &connections, int selected)
{
    ReportConnections::SaveServerList(connections);
    LoadServerList();
    ComboServers->setCurrentIndex(selected);
}

void frmLRCImport::LoadServerList()
{
    m_connections = ReportConnections::LoadServerList();
    ComboServers->clear();
    for (const ReportConnection &connection : std::as_const(m_connections))
        ComboServers->addItem(connection.Name);
}
