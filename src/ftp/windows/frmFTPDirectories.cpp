#include "ftp/windows/frmFTPDirectories.h"

#include "controls/Layouts.h"
#include "core/windows/GlobalModule.h"
#include "ftp/RemoteListing.h"
#include "ftp/windows/ResultsTextbox.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/ConnectHandler.h"
#include "platform/Questions.h"
#include "platform/Screen.h"

#include <QLabel>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopeGuard>
#include <QShortcut>
#include <QTimer>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int FixedEntries = 2; // "[.]" and "[..]"
} // namespace

frmFTPDirectories::frmFTPDirectories(QWidget *owner)
    : QDialog(owner, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint)
    , lblInstructions(
          Named(Paragraph(u"Select FTP Directory to Upload files to"_s), u"lblInstructions"_s, 24108))
    , lstDirectories(Named(new QListWidget, u"lstDirectories"_s, 24102))
    , lblDeleteInstructions(Named(new QLabel(u"Press your delete key to delete files/directories."_s),
                                  u"lblDeleteInstructions"_s, 24105))
    , lblStatusMessageLabel(Named(new QLabel(u"FTP Status Messages:*"_s), u"lblStatusMessageLabel"_s, 24107))
    , txtFtpResults(Named(new QPlainTextEdit, u"txtFtpResults"_s, 24101))
    , lblStatusMessageDescription(
          Named(new QLabel(u"* Watch for errors such as invalid user name or password."_s),
                u"lblStatusMessageDescription"_s, 24106))
    , cmdOK(Named(new QPushButton(u"&OK"_s), u"cmdOK"_s, 24104))
    , cmdCancel(Named(new QPushButton(u"&Cancel"_s), u"cmdCancel"_s, 24103))
    , m_log(new ResultsTextbox(txtFtpResults))
{
    Named(this, u"frmFTPDirectories"_s, 24100);
    setWindowTitle(u"Browse For Folder"_s);
    BuildLayout();

    ConnectHandler(cmdOK, &QPushButton::clicked, this, &frmFTPDirectories::cmdOK_Click);
    ConnectHandler(cmdCancel, &QPushButton::clicked, this, &frmFTPDirectories::cmdCancel_Click);
    ConnectHandler(lstDirectories, &QListWidget::itemDoubleClicked, this,
                   &frmFTPDirectories::lstDirectories_DblClick);
    ConnectHandler(new QShortcut(Qt::Key_Delete, this), &QShortcut::activated, this,
                   &frmFTPDirectories::Form_KeyDown);
    const auto onListKey = [this](const QKeySequence &key, void (frmFTPDirectories::*handler)()) {
        auto *shortcut = new QShortcut(key, lstDirectories);
        shortcut->setContext(Qt::WidgetShortcut);
        ConnectHandler(shortcut, &QShortcut::activated, this, handler);
    };
    onListKey(QKeySequence::SelectAll, &frmFTPDirectories::lstDirectories_KeyDown);
    onListKey(Qt::Key_Right, &frmFTPDirectories::lstDirectories_DblClick); // Enter is for OK
}

void frmFTPDirectories::BuildLayout()
{
    lblInstructions->setTextFormat(Qt::PlainText); // it shows remote names
    lstDirectories->setAccessibleName(u"Directories"_s);
    txtFtpResults->setAccessibleName(u"FTP Status Messages"_s);
    lstDirectories->setSelectionMode(QAbstractItemView::ExtendedSelection);
    lstDirectories->setToolTip(u"The right arrow key opens a directory, like a double-click."_s);
    txtFtpResults->setReadOnly(true);
    txtFtpResults->setTabChangesFocus(true);

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(lblInstructions);
    layout->addWidget(lstDirectories, 6);
    layout->addWidget(lblDeleteInstructions);
    layout->addSpacing(layout->spacing());
    layout->addWidget(lblStatusMessageLabel);
    layout->addWidget(lblStatusMessageDescription);
    layout->addWidget(txtFtpResults, 5);
    layout->addLayout(ButtonRow({}, {cmdOK, cmdCancel}));
    cmdOK->setDefault(true);

    Localisation::ApplyFormFonts(this);
    const QSize least(GlobalModule::PixelsFromTwips(6330), GlobalModule::PixelsFromTwips(5490));
    setFixedSize(minimumSizeHint().expandedTo(least));
}

void frmFTPDirectories::SetFtpClient(const std::shared_ptr<CFtpClient> &client)
{
    m_oFtpClient = client;
    client->SetResultsTextbox(m_log);
    ConnectHandler(client.get(), &CFtpClient::AbortFinished, this,
                   &frmFTPDirectories::m_oFtpClient_AbortFinished);
}

void frmFTPDirectories::showEvent(QShowEvent *event)
{
    QDialog::showEvent(event);
    if (!std::exchange(m_activated, true))
        QTimer::singleShot(0, this, [this] { Handlers::Guard([this] { Form_Activate(); }); });
}

void frmFTPDirectories::SetBusy(bool busy)
{
    m_busy = busy;
    cmdOK->setEnabled(!busy);
}

void frmFTPDirectories::Form_Activate()
{
    const std::shared_ptr<CFtpClient> client = m_oFtpClient;
    if (!client)
        return;
    const BusyPointer pointer(Screen::BusyArrow);
    SetBusy(true);
    const auto idle = qScopeGuard([this] { SetBusy(false); });
    try {
        client->Connect();
        if (!m_cancelled)
            client->SetDirectory(SelectedDirectory);
    } catch (const RunTimeError &error) {
        if (!GoesOnAfter(error))
            return;
    }
    if (!m_cancelled)
        loadDirContents();
}

bool frmFTPDirectories::GoesOnAfter(const RunTimeError &error)
{
    switch (error.Number) {
    case CFtpClient::LoginFailed:
    case CFtpClient::ProxyFailed:
    case CFtpClient::HostFailed:
        Questions::Tell(error.Description, GetLocalizedText(7000, u"Login Failed"_s));
        CloseWindow();
        return false;
    case CFtpClient::FolderRefused: {
        const QString text = GetLocalizedText(
            7001,
            u"Unable to switch to the directory %1. The specified directory may not exist, or you may not "
            "have security permissions to access the directory.  A listing of your default FTP directory "
            "will be shown instead.  Browse this listing to find a valid directory name."_s,
            {{u"%1"_s, SelectedDirectory}});
        const int answer = Questions::Ask({.Text = text,
                                           .Title = GetLocalizedText(7002, u"Invalid Directory"_s),
                                           .Picture = Questions::Icon::Information,
                                           .Buttons = {u"&OK"_s, u"&Cancel"_s}});
        if (answer != 1)
            CloseWindow();
        return answer == 1;
    }
    case CFtpClient::FolderChangeFailed:
        Questions::Tell(error.Description, AppInfo::ProductName());
        return false;
    default:
        throw error;
    }
}

void frmFTPDirectories::loadDirContents()
{
    const std::shared_ptr<CFtpClient> client = m_oFtpClient;
    if (!client)
        return;
    const QStringList entries = client->DirListing();
    if (m_cancelled)
        return;
    lstDirectories->clear();
    lstDirectories->addItems(entries);
    m_log->AddLine(
        entries.isEmpty()
            ? GetLocalizedText(7016, u"Failed to get Directory listing. Scroll up to check for errors."_s)
            : GetLocalizedText(7017, u"\r\nDouble-click a directory to see its contents"_s).trimmed());
    lblInstructions->setText(client->Directory());
}

QString frmFTPDirectories::CurrentEntry() const
{
    const QListWidgetItem *entry = lstDirectories->currentItem();
    return entry ? entry->text() : QString();
}

void frmFTPDirectories::lstDirectories_DblClick()
{
    const std::shared_ptr<CFtpClient> client = m_oFtpClient;
    const QString folder = RemoteFolders::OfEntry(CurrentEntry());
    if (m_busy || !client || folder.isEmpty())
        return;
    const BusyPointer pointer(Screen::BusyArrow);
    SetBusy(true);
    const auto idle = qScopeGuard([this] { SetBusy(false); });
    try {
        client->SetDirectory(
            RemoteFolders::IsFixed(folder) ? folder : RemoteFolders::Join(client->Directory(), folder));
    } catch (const RunTimeError &error) {
        if (error.Number != CFtpClient::FolderRefused && error.Number != CFtpClient::FolderChangeFailed)
            throw;
        m_log->AddLine(
            GetLocalizedText(7015, u"\r\nWasn't able to change to selected directory."_s).trimmed());
        return;
    }
    if (!m_cancelled)
        loadDirContents();
}

/// All but the two entries that cannot be deleted.
void frmFTPDirectories::lstDirectories_KeyDown()
{
    for (int row = FixedEntries; row < lstDirectories->count(); ++row)
        lstDirectories->item(row)->setSelected(true);
}

void frmFTPDirectories::Form_KeyDown()
{
    const std::shared_ptr<CFtpClient> client = m_oFtpClient;
    if (m_busy || !client)
        return;
    QList<QListWidgetItem *> entries; // the last one first
    for (int row = lstDirectories->count() - 1; row >= 0; --row)
        if (lstDirectories->item(row)->isSelected())
            entries += lstDirectories->item(row);
    if (!ConfirmDeletion(entries))
        return;

    SetBusy(true);
    lstDirectories->setEnabled(false);
    const auto idle = qScopeGuard([this] {
        SetBusy(false);
        lstDirectories->setEnabled(true);
        lstDirectories->setFocus();
    });
    for (QListWidgetItem *entry : std::as_const(entries))
        if (!DeleteEntry(*client, entry) || m_cancelled)
            return;
}

bool frmFTPDirectories::DeleteEntry(CFtpClient &client, QListWidgetItem *entry)
{
    const QString folder = RemoteFolders::OfEntry(entry->text());
    if (RemoteFolders::IsFixed(folder)) {
        Questions::Tell(7012,
                        u"The [.] and [..] items cannot be deleted.  Perform the following steps if you want "
                        "to delete the currently active directory:\r\n\r\n  1)  Delete all files from the "
                        "current directory\r\n  2)  Double-click [..] to change to the parent directory\r\n"
                        "  3)  Select the directory name from the list and press the delete key"_s,
                        7013, u"Not Allowed"_s);
        return false;
    }
    try {
        if (folder.isEmpty() ? client.DeleteFiles({entry->text()}) : client.DeleteDirectories({folder}))
            delete entry;
        return true;
    } catch (const RunTimeError &error) {
        if (error.Number != CFtpClient::DeletionRefused)
            throw;
        Questions::Tell(error.Description, GetLocalizedText(7014, u"Permission Denied"_s),
                        Questions::Icon::Warning);
        return false;
    }
}

/// Asks unless only "[.]" and "[..]" are selected.
bool frmFTPDirectories::ConfirmDeletion(const QList<QListWidgetItem *> &entries) const
{
    struct Question {
        int Number;
        QString Text;
    };
    static const Question questions[3][3] = {
        {{},
         {7003, u"Delete one directory from this site?"_s},
         {7004, u"Delete %1 directories from this site?"_s}},
        {{7005, u"Delete one file from this site?"_s},
         {7006, u"Delete one file and one directory from this site?"_s},
         {7007, u"Delete one file and %1 directories from this site?"_s}},
        {{7008, u"Delete %1 files from this site?"_s},
         {7009, u"Delete %1 files and one directory from this site?"_s},
         {7010, u"Delete %1 files and %2 directories from this site?"_s}},
    };
    int files = 0;
    int folders = 0;
    for (const QListWidgetItem *entry : entries) {
        const QString folder = RemoteFolders::OfEntry(entry->text());
        files += folder.isEmpty();
        folders += !folder.isEmpty() && !RemoteFolders::IsFixed(folder);
    }
    if (files + folders == 0)
        return true;
    const Question &question = questions[qMin(files, 2)][qMin(folders, 2)];
    const QString text = GetLocalizedText(
        question.Number, question.Text,
        {{u"%1"_s, QString::number(files > 1 ? files : folders)}, {u"%2"_s, QString::number(folders)}});
    return Questions::Confirm(text, GetLocalizedText(7011, u"Confirm Delete"_s), Questions::Icon::Question,
                              false);
}

void frmFTPDirectories::cmdOK_Click()
{
    SelectedDirectory =
        m_oFtpClient ? RemoteFolders::Chosen(m_oFtpClient->Directory(), CurrentEntry()) : QString();
    CloseWindow();
}

void frmFTPDirectories::cmdCancel_Click()
{
    if (m_busy) {
        m_cancelled = true;
        m_oFtpClient->Abort();
        return;
    }
    SelectedDirectory.clear();
    CloseWindow();
}

void frmFTPDirectories::m_oFtpClient_AbortFinished()
{
    m_busy = false;
    cmdCancel_Click();
}

void frmFTPDirectories::CloseWindow()
{
    if (m_oFtpClient)
        m_oFtpClient->disconnect(this);
    m_oFtpClient.reset();
    hide();
}

void frmFTPDirectories::reject()
{
    cmdCancel_Click();
}
