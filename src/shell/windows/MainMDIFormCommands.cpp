#include "connection/windows/Connection.h"
#include "controls/CmDialog.h"
#include "connectors/windows/CWordTrackerMgr.h"
#include "connectors/windows/frmGoogleAPI.h"
#include "connectors/windows/frmLoglumenLogonSettings.h"
#include "core/modRankora.h"
#include "core/windows/GlobalModule.h"
#include "download/CHttpClient.h"
#include "missions/windows/frmSelectEngines.h"
#include "platform/ConnectHandler.h"
#include "platform/CommonProcs.h"
#include "platform/Screen.h"
#include "platform/windows/CommonProcs.h"
#include "settings/ApplicationSettings.h"
#include "settings/windows/frmSettings.h"
#include "shell/UserTools.h"
#include "controls/HelpBrowser.h"
#include "shell/windows/ListMenuBar.h"
#include "shell/windows/MainMDIForm.h"
#include "shell/windows/NetscapeDDEModule.h"
#include "shell/windows/frmAbout.h"
#include "shell/windows/frmHelp.h"
#include "toolhosts/windows/HostedTools.h"
#include "toolhosts/windows/frmTethermark.h"

using namespace Qt::StringLiterals;

namespace {
/// The main window can be used meanwhile. A scheduled run waits for no such page.
bool CanBeFetched(const QString &address)
{
    if (GlobalModule::UnattendedRun)
        return false;
    CHttpClient client;
    client.timeout = 10;
    client.DownloadWebpage(address, true);
    const int status = client.ServerResponse.Status();
    return status >= 200 && status < 400;
}
} // namespace

void MainMDIForm::mnuSelectEngines_Click()
{
    CommonProcs::ShowModal(new frmSelectEngines(this));
}

void MainMDIForm::mnuEditSettings_Click()
{
    auto *form = GlobalModule::FindLoadedForm<frmSettings>();
    if (!form) {
        form = new frmSettings;
        ConnectHandler(form, &frmSettings::KeywordAccountStored, this,
                       [this] { CWordTrackerMgr(this).CheckAccount(); });
    }
    CommonProcs::ActivateForm(form);
}

void MainMDIForm::mnuEditWordTracker_Click()
{
    CWordTrackerMgr(this).EditAccount();
}

void MainMDIForm::mnuEditLoglumen_Click()
{
    CommonProcs::ShowModal(new frmLoglumenLogonSettings(this));
}

void MainMDIForm::mnuEditGoogleAPI_Click()
{
    CommonProcs::ShowModal(new frmGoogleAPI(this));
}

void MainMDIForm::mnuEditConnection_Click()
{
    if (qobject_cast<frmTethermark *>(ActiveForm()))
        HostedTools::Tethermark().ShowConnectionSettings();
    else
        GlobalModule::ConnectionSettings();
}

void MainMDIForm::ApplyToolSettings()
{
    HostedTools::ApplySettings();
}

bool MainMDIForm::InsureConnection(bool quiet)
{
    return Connection::InsureConnection(quiet);
}

void MainMDIForm::AddUserTool()
{
    const QString path = CmDialog::ShowOpen(this, {.DialogTitle = u"Select the tool to add"_s});
    if (path.isEmpty())
        return;
    UserTools::Add(path);
    m_sidebar->ShowUserTools();
}

bool MainMDIForm::OpenURL(const QString &address, bool)
{
    return NetscapeDDEModule::OpenURL(address);
}

bool MainMDIForm::OpenMissionResultsFile(const QString &path, QWidget *)
{
    return NetscapeDDEModule::OpenReport(path);
}

void MainMDIForm::ShowHelpIndex()
{
    frmHelp::Show().ShowIndex();
}

void MainMDIForm::ShowWebsite(const QString &address)
{
    if (modRankora::ESTABLISHCONNECTION(false))
        NetscapeDDEModule::OpenURL(address);
}

/// The user's own page where it can be had, else the guide that ships.
void MainMDIForm::ShowStartPage()
{
    const ApplicationSettings settings = ApplicationSettings::Load();
    const QString own = settings.StartPage.trimmed();
    const bool isFile = CommonProcs::IsAbsolutePath(own);
    const bool isThere = isFile ? CommonProcs::FileExists(own) : !own.isEmpty() && CanBeFetched(own);
    if (isThere && (!isFile || settings.UseExternalBrowser))
        NetscapeDDEModule::OpenURL(own);
    else
        frmHelp::Show().ShowStartPage(isThere ? CommonProcs::NormalizePath(own) : HelpBook::QuickStartPath());
}

void MainMDIForm::ShowAboutForm(bool titleBox)
{
    auto *box = new frmAbout(this, titleBox);
    box->setAttribute(Qt::WA_DeleteOnClose);
    box->open();
}
