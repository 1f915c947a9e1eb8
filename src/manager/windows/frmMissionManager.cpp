#include "manager/windows/frmMissionManager.h"

#include "controls/TabControl.h"
#include "manager/windows/MissionsPane.h"
#include "manager/windows/WebPagesPane.h"
#include "platform/windows/CommonProcs.h"
#include "platform/windows/HelpTopics.h"

#include <QFormLayout>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>

using namespace Qt::StringLiterals;

namespace {
enum Tab { MissionsTab = 1, WebPagesTab };
}

frmMissionManager::frmMissionManager(const OfferedTools &tools)
    : ToolWindow({12990, 6540, u"MissionManagerWidth"_s, u"MissionManagerHeight"_s})
    , picTab(Named(new TabControl, u"picTab"_s))
    , picMissions(Named(new MissionsPane(tools), u"picMissions"_s))
    , picWebPages(Named(new WebPagesPane(tools), u"picWebPages"_s))
    , fraLoadStatus(Named(new QFrame, u"fraLoadStatus"_s))
{
    setObjectName(u"frmMissionManager"_s);
    setWindowTitle(u"Mission Manager"_s);
    picTab->AddPane(picMissions, u"1. Missions"_s);
    picTab->AddPane(picWebPages, u"2. Web Pages"_s);
    AddTabKeys(picTab);
    auto *layout = new QGridLayout(this);
    layout->addWidget(picTab, 0, 0);
    layout->addWidget(fraLoadStatus, 0, 0, Qt::AlignCenter);
    BuildLoadStatus();
    ConnectHandler(picMissions, &MissionsPane::Loading, this, &frmMissionManager::ShowLoadStatus);
    InitChildForm();
}

bool frmMissionManager::ShowHelp()
{
    HelpTopics::Show(FolderPane::HelpTopic);
    return true;
}

void frmMissionManager::BuildLoadStatus()
{
    auto *rows = new QFormLayout(fraLoadStatus);
    const auto addCounter = [&](const QString &caption, const QString &name) {
        auto *counter = Named(new QLabel(u"0"_s), name);
        counter->setMinimumWidth(fontMetrics().horizontalAdvance(u"000000"_s));
        counter->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        rows->addRow(caption, counter);
        return counter;
    };
    lblWebPageLoadProgress = addCounter(u"Web Pages Found:"_s, u"lblWebPageLoadProgress"_s);
    lblMissionFoundProgress = addCounter(u"Missions Found:"_s, u"lblMissionFoundProgress"_s);
    lblMissionLoadProgress = addCounter(u"Missions Loaded:"_s, u"lblMissionLoadProgress"_s);
    fraLoadStatus->hide();
}

void frmMissionManager::ShowLoadStatus(int found, int loaded, bool done)
{
    lblWebPageLoadProgress->setNum(picWebPages->Found());
    lblMissionFoundProgress->setNum(found);
    lblMissionLoadProgress->setNum(loaded);
    fraLoadStatus->setVisible(!done);
    picTab->SetTabAvailable(WebPagesTab, done);
    picMissions->EnableMissionControls(done);
}

void frmMissionManager::ShowMissionList(MissionType type)
{
    picTab->SelectTab(MissionsTab);
    picMissions->SetFilter(type);
    if (std::exchange(m_listsLoaded, true)) {
        picMissions->RefreshSchedules();
    } else {
        picWebPages->ShowFirstFolder();
        picMissions->ShowFirstFolder();
    }
    CommonProcs::ActivateForm(this);
    picMissions->setFocus();
}

void frmMissionManager::AddFolderToMissionMRU(const QString &folder)
{
    picMissions->AddFolderToMRU(folder);
}

QString frmMissionManager::CurrentMissionDirectoy() const
{
    return picMissions->Folder();
}

MissionType frmMissionManager::CurrentType() const
{
    return picMissions->CurrentType();
}

bool frmMissionManager::event(QEvent *event)
{
    // The user may come from the scheduler, which tells nobody of its changes.
    if (event->type() == QEvent::WindowActivate)
        picMissions->RefreshSchedules();
    return ToolWindow::event(event);
}

void frmMissionManager::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_F2)
        static_cast<FolderPane *>(picTab->currentWidget())->StartRename();
    else
        ToolWindow::keyPressEvent(event);
}

void frmMissionManager::Form_Unload()
{
    picMissions->SaveMissionCache();
}
