// Updates, migration and backup, as the main window offers them.

#include "backup/windows/frmBackup.h"
#include "platform/ConnectHandler.h"
#include "platform/windows/CommonProcs.h"
#include "shell/windows/MainMDIForm.h"
#include "shell/windows/ProductUpdates.h"
#include "updates/CUpdateLogMgr.h"
#include "updates/StartCheck.h"
#include "updates/windows/frmProductUpdate.h"
#include "upgrade/CUpgradeMgr.h"
#include "upgrade/windows/frmMigrateDataFiles.h"

using MainProgram::CUpgradeMgr;

void MainMDIForm::GetUpdates(bool bConnect, bool bVerbose, bool bGetBulletin)
{
    m_updates->GetUpdates(bConnect, bVerbose, bGetBulletin);
}

void MainMDIForm::LogUpdateEvent(const QString &text)
{
    CUpdateLogMgr::LogEvent(text);
}

void MainMDIForm::ShowUpdateLog()
{
    CommonProcs::ShowModal(new frmProductUpdate(this));
}

void MainMDIForm::mnuFileMigrate_Click()
{
    CUpgradeMgr().UpgradeDataFiles(true, std::bind_front(frmMigrateDataFiles::ShowMigrate, this));
}

void MainMDIForm::FinishUpgrade()
{
    CUpgradeMgr upgrade;
    upgrade.UpgradeDataFiles(false, std::bind_front(frmMigrateDataFiles::ShowMigrate, this));
    Handlers::Guard([&upgrade] { upgrade.UpgradeScheduler(); });
    CUpgradeMgr::SignalUpgradeDone(); // only now: the scheduler writes the same file
}

void MainMDIForm::OfferUpkeep()
{
    Handlers::Guard([this] { CheckForUpdatesAtStart(*m_updates); });
    FailSafe::Quietly([] {
        if (BackupSettings::RemindAtStart())
            frmBackup::Show();
    });
}
