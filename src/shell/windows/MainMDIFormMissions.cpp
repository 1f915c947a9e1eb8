#include "controls/CmDialog.h"
#include "core/OpenFileRegistry.h"
#include "core/RunLog.h"
#include "core/windows/GlobalModule.h"
#include "manager/windows/frmMissionManager.h"
#include "missions/MissionList.h"
#include "missions/windows/MissionCommandWindow.h"
#include "platform/CommonModule.h"
#include "platform/Screen.h"
#include "platform/SettingsFile.h"
#include "platform/windows/CommonProcs.h"
#include "settings/ApplicationSettings.h"
#include "shell/windows/ChildWindows.h"
#include "shell/windows/MainMDIForm.h"
#include "shell/windows/MissionKinds.h"
#include "shell/windows/MissionManager.h"
#include "shell/windows/frmNewMission.h"
#include "submitter/windows/PagesToSubmitter.h"

#include <QAction>
#include <QFileInfo>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr QStringView FileTypeKey = u"OpenFileType";

QString UnknownKindText(const QString &path)
{
    return GetLocalizedText(
        10501,
        u"The file '%1' does not appear to be a known file type. Please select a file that "
        "can be used by this program."_s,
        {{u"%1"_s, path}});
}

QWidget *BlankWindow(const MissionKind &kind)
{
    const BusyPointer busy;
    return kind.MakeWindow();
}

/// Null when the window could not use the file; it has told why.
MissionCommandWindow *OpenInNewWindow(const MissionKind &kind, const QString &path)
{
    const QPointer<MissionCommandWindow> form = kind.MakeWindow();
    auto discard = qScopeGuard([&form] {
        if (form)
            form->Unload();
    });
    if (!form->OpenMission(path))
        return nullptr;
    discard.dismiss();
    return form;
}

void Press(QAction *command)
{
    if (command->isVisible())
        command->trigger(); // does nothing while it is disabled
}
} // namespace

QWidget *MainMDIForm::NewMission(MissionType type)
{
    if (type == MissionType::Any) {
        ShowChooser(ChooserMode::New);
        return nullptr;
    }
    const MissionKind &kind = MissionKinds::Of(type);
    QWidget *form = kind.Begin ? kind.Begin(this) : BlankWindow(kind);
    if (form)
        CommonProcs::ActivateForm(form);
    return form;
}

QWidget *MainMDIForm::OpenFile(const QString &path, bool runMission, bool viewResults)
{
    if (!CommonProcs::FileExists(path)) {
        OpenFileRegistry::CheckFile(path);
        Questions::Tell(
            GetLocalizedText(10500, u"Can't find the file '%1'. Please check your spelling and try again."_s,
                             {{u"%1"_s, path}}),
            GetLocalizedText(8715, u"File Not Found"_s), Questions::Icon::Warning);
        return nullptr;
    }
    const MissionKind *kind = MissionKinds::OfFile(path);
    if (!kind) {
        Questions::Tell(UnknownKindText(path), GetLocalizedText(10502, u"Unknown File Type"_s),
                        Questions::Icon::Warning);
        return nullptr;
    }

    QPointer<MissionCommandWindow> form = WindowOf(path);
    if (!form) {
        const BusyPointer busy;
        form = OpenInNewWindow(*kind, path);
    }
    if (!form || form->IsUnloaded())
        return nullptr;
    OpenFileRegistry::RegisterSavedFile(form->FileName());
    CommonProcs::ActivateForm(form);
    if (runMission)
        Press(form->mnuMissionStart);
    if (form && viewResults)
        Press(form->mnuMissionViewResults);
    return form;
}

void MainMDIForm::AddPagesToSubmitter(const QString &domain, const QStringList &queue, QWidget *owner)
{
    ::AddPagesToSubmitter(domain, queue, owner);
}

bool MainMDIForm::MissionsMayClose()
{
    for (const QPointer<ToolWindow> form : m_children->Forms()) {
        auto *mission = qobject_cast<MissionCommandWindow *>(form.data());
        if (mission && mission->IsIdle() && !mission->MayClose())
            return false;
    }
    return true;
}

MissionCommandWindow *MainMDIForm::WindowOf(const QString &path) const
{
    const QFileInfo file(CommonProcs::NormalizePath(path));
    for (ToolWindow *form : m_children->Forms())
        if (!form->FileName().isEmpty() && QFileInfo(CommonProcs::NormalizePath(form->FileName())) == file)
            return qobject_cast<MissionCommandWindow *>(form);
    return nullptr;
}

QString MainMDIForm::GetOpenFilename(const QString &folder, const QString &extension, const QString &filter,
                                     const QString &title)
{
    using namespace GlobalModule;
    const auto orElse = [](const QString &text, const QString &usual) {
        return text.isEmpty() ? usual : text;
    };
    CmDialog::Request request{
        .DialogTitle = orElse(title, GetLocalizedText(4608, u"Open Mission"_s)),
        .Filter = orElse(filter, MissionKinds::Filter()),
        .FilterIndex = filter.isEmpty() ? SettingsFile::ReadInt(u"Application", FileTypeKey, 1) : 1,
        .InitDir = orElse(folder, UseLastFolder ? LastFolder : DefaultMissionFolder),
        .DefaultExt = orElse(extension, u"mis"_s),
    };
    const QString path = CmDialog::ShowOpen(this, request);
    if (path.isEmpty())
        return {};
    if (filter.isEmpty()) // the number means nothing in another filter
        SettingsFile::Write(u"Application", FileTypeKey, QString::number(request.FilterIndex));
    LastFolder = CommonProcs::GetFolder(path);
    return path;
}

void MainMDIForm::mnuFileNew_Click()
{
    if (const auto *manager = qobject_cast<frmMissionManager *>(ActiveForm()))
        NewMission(manager->CurrentType());
    else if (const MissionKind *kind = MissionKinds::OfWindow(ActiveForm()))
        NewMission(kind->Type);
    else
        ShowChooser(ChooserMode::New);
}

void MainMDIForm::mnuFileOpen_Click()
{
    if (ApplicationSettings::Load().OpenMissionForm) {
        ShowChooser(ChooserMode::Open);
        return;
    }
    const frmMissionManager *manager = MissionManager::Loaded();
    const MissionType type = manager ? manager->CurrentType() : MissionType::Any;
    const MissionKind *kind = type == MissionType::Any ? nullptr : &MissionKinds::Of(type);
    const QString path =
        GetOpenFilename(manager ? manager->CurrentMissionDirectoy() : QString(),
                        kind ? kind->Extension : QString(), kind ? kind->Filter : QString(), {});
    if (!path.isEmpty())
        OpenFile(path, false, false);
}

QWidget *MainMDIForm::ShowChooser(ChooserMode mode)
{
    frmNewMission *chooser = nullptr;
    for (ToolWindow *form : m_children->Forms()) {
        if (auto *open = qobject_cast<frmNewMission *>(form); open && open->Mode() == mode)
            chooser = open;
    }
    if (!chooser)
        chooser = new frmNewMission(*this, mode);
    CommonProcs::ActivateForm(chooser);
    return chooser;
}

void MainMDIForm::mnuFileMRUList_Click(const QString &path)
{
    if (OpenFile(path, false, false))
        GlobalModule::LastFolder = CommonProcs::GetFolder(path);
}

void MainMDIForm::RunMissionList()
{
    const bool isDone = MissionList::Run(std::bind_front(&MainMDIForm::OpenListEntry, this),
                                         [this] { OpenURL(RunLog::PagePath(), true); });
    if (isDone && m_children->Forms().isEmpty())
        GlobalModule::TERMINATEPROGRAM(); // nothing is left to look at
    SetCaption(AppInfo::ProductName());
}

/// The window starts the mission by itself, and empties the entry when it is done.
void MainMDIForm::OpenListEntry(const QString &path)
{
    const MissionKind *kind = MissionKinds::OfFile(path);
    if (!kind && path.endsWith(".tkm"_L1, Qt::CaseInsensitive))
        throw RunTimeError(ErrorNumber::InvalidCall, u"MainMDIForm"_s, u"Tether Mark is not installed."_s);
    if (!kind || !kind->RunsUnattended)
        throw RunTimeError(ErrorNumber::InvalidCall, u"MainMDIForm"_s,
                           kind ? u"Missions of this kind cannot be scheduled."_s : UnknownKindText(path));
    if (!OpenInNewWindow(*kind, path) && !MissionList::CurrentEntry().isEmpty())
        throw RunTimeError(ErrorNumber::InvalidCall, u"MainMDIForm"_s,
                           u"Unable to open the mission file. Check its path."_s);
}
