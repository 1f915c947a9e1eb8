#include "missions/MissionDeletion.h"

#include "core/GlobalModule.h"
#include "missions/MissionDataType.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace MissionModule {

void DELETEMISSIONDIRECTORY(int missionIndex, const std::function<void()> &closeWindow)
{
    const MissionDataType &mission = *GlobalModule::MissionRecords.at(missionIndex);
    const QString file = GlobalModule::MissionWindows.at(missionIndex).FileName;
    const bool quiet = mission.CriticInvokedMission;

    if (file.isEmpty()) {
        if (!quiet)
            Questions::Tell(12827, u"Unable to delete this mission : It has no filename."_s, 8808,
                            u"Delete Mission"_s, Questions::Icon::Warning);
        return;
    }
    const auto confirm = [quiet](const QString &text, const QString &title) {
        return quiet || Questions::Confirm(text, title, Questions::Icon::Question, false);
    };
    if (!confirm(GetLocalizedText(
                     12828, u"Do you want to permanently delete this mission's results directory '%1'?"_s,
                     {{u"%1"_s, mission.OutputPath}}),
                 GetLocalizedText(12829, u"Delete Results Directory"_s)))
        return;
    if (CommonProcs::IsAbsolutePath(mission.OutputPath))
        GlobalModule::RemoveDirectory(mission.OutputPath, true);

    if (!confirm(GetLocalizedText(12830,
                                  u"Do you want to permanently delete this mission '%1' (the "
                                  "mission window will be closed)?"_s,
                                  {{u"%1"_s, file}}),
                 GetLocalizedText(8808, u"Delete Mission"_s)))
        return;
    CommonModule::RemoveFile(file);
    closeWindow();
}
} // namespace MissionModule
