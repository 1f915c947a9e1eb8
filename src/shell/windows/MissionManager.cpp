/*
 * Finds the mission manager among the loaded forms or makes it on demand, giving it each kind's
 * picture and page opener, and then has it show the missions of one type.
 */
#include "shell/windows/MissionManager.h"

#include "core/windows/GlobalModule.h"
#include "manager/windows/frmMissionManager.h"
#include "shell/windows/ImageList.h"
#include "shell/windows/MissionKinds.h"

namespace {
OfferedTools Tools()
{
    OfferedTools tools;
    for (const MissionKind &kind : MissionKinds::All()) {
        // The manager's own row is filed under Any, the type its Begin asks for.
        const MissionType type = kind.Type == MissionType::MissionManager ? MissionType::Any : kind.Type;
        tools.insert(type, {ImageList::Picture(kind.Name), kind.OpenPage});
    }
    return tools;
}
} // namespace

frmMissionManager *MissionManager::Loaded()
{
    auto *manager = GlobalModule::FindLoadedForm<frmMissionManager>();
    // One already unloaded counts as none, so ShowMissionList makes another.
    return manager && !manager->IsUnloaded() ? manager : nullptr;
}

frmMissionManager *MissionManager::ShowMissionList(MissionType type)
{
    frmMissionManager *manager = Loaded();
    if (!manager)
        manager = new frmMissionManager(Tools());
    manager->ShowMissionList(type);
    return manager;
}
