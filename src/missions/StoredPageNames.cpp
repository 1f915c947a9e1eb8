#include "missions/StoredPageNames.h"

#include "core/GlobalModule.h"
#include "engines/EngineClass.h"
#include "missions/MissionDataType.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"

using namespace Qt::StringLiterals;

namespace modRankora {

QString GetLocalFilename(const EngineClass &search, const MissionDataType &mission)
{
    const QString folder = MissionModule::ResultsFolder(mission);
    if (!CommonProcs::CreateFolderPath(folder)) {
        const QString text =
            CommonModule::GetLocalizedText(9640, u"Could not create the path %1"_s, {{u"%1"_s, folder}});
        Questions::Tell(text, CommonModule::GetLocalizedText(9641, u"Path Error"_s),
                        Questions::Icon::Warning);
        return {};
    }
    const auto twoDigits = [](int number) { return u"%1"_s.arg(number, 2, 10, QChar(u'0')); };
    const QString kind = search.Url().isEmpty() ? u"kw-search-"_s : u"url-search-"_s;
    return CommonProcs::PathJoin(folder,
                                 kind + twoDigits(search.ListIndex) + twoDigits(search.SearchTermIndex)
                                     + u"-M"_s + QString::number(mission.MissionID));
}
} // namespace modRankora

namespace MissionModule {

QString EnsureHtmExtension(const QString &name)
{
    return name.isEmpty() || name.endsWith(u".htm"_s, Qt::CaseInsensitive) ? name : name + u".htm"_s;
}

QString ResultsFolder(const MissionDataType &mission)
{
    if (!mission.OutputPath.isEmpty())
        return mission.OutputPath;
    return CommonProcs::PathJoin(
        GlobalModule::ResultsDirectory,
        CommonProcs::MakeSafeName(mission.MissionName, CommonProcs::SafeName::Folder, 8));
}
} // namespace MissionModule
