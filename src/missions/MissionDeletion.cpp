#include "missions/MissionDeletion.h"

#include "core/GlobalModule.h"
#include "missions/MissionDataType.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"

#include <QDir>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
QString AsFolder(const QString &path)
{
    return QDir::cleanPath(CommonProcs::NormalizePath(path)) + u'/';
}
} // namespace

namespace MissionModule {

QString FindOtherMission(const QString &file, const std::function<bool(const QString &)> &test)
{
    const QString folder = CommonProcs::GetFolder(file);
    for (const QString &name :
         CommonProcs::FileNames(folder, u"*."_s + CommonProcs::GetFileExtension(file))) {
        const QString other = CommonProcs::PathJoin(folder, name);
        if (name != CommonProcs::GetFileName(CommonProcs::NormalizePath(file)) && test(other))
            return other;
    }
    return {};
}

QString OtherMissionOfResults(const QString &file, const QString &resultsFolder)
{
    return FindOtherMission(file, [folder = AsFolder(resultsFolder)](const QString &other) {
        KeyedDataFile mission;
        return mission.Load(other) && AsFolder(mission.GetText(u"OutputPath"_s)).startsWith(folder);
    });
}

void TellResultsAreKept(const QString &otherMission)
{
    Questions::Tell(u"The results are kept, because the mission '%1' uses them too."_s.arg(otherMission),
                    GetLocalizedText(8808, u"Delete Mission"_s));
}

void DELETEMISSIONDIRECTORY(int missionIndex, const std::function<void()> &closeWindow)
{
    const MissionDataType &mission = *GlobalModule::MissionRecords.at(missionIndex);
    const QString file = GlobalModule::MissionWindows.at(missionIndex).FileName;
    const bool quiet = mission.CriticInvokedMission;

    if (file.isEmpty()) {
        if (!quiet)
            Questions::Tell(12827, u"Unable to delete this mission: it has no file name."_s, 8808,
                            u"Delete Mission"_s, Questions::Icon::Warning);
        return;
    }
    const auto confirm = [quiet](const QString &text, const QString &title) {
        return quiet || Questions::Confirm(text, title, Questions::Icon::Question, false);
    };
    if (const QString other = OtherMissionOfResults(file, mission.OutputPath); !other.isEmpty()) {
        if (!quiet)
            TellResultsAreKept(other);
    } else if (!confirm(GetLocalizedText(
                            12828,
                            u"Do you want to permanently delete this mission's results directory '%1'?"_s,
                            {{u"%1"_s, mission.OutputPath}}),
                        GetLocalizedText(12829, u"Delete Results Directory"_s))) {
        return;
    } else if (CommonProcs::IsAbsolutePath(mission.OutputPath)) {
        GlobalModule::RemoveDirectory(mission.OutputPath, true);
    }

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
