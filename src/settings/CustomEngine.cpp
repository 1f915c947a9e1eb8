#include "settings/CustomEngine.h"

#include "core/GlobalModule.h"
#include "platform/AppInfo.h"

using namespace Qt::StringLiterals;

QString CustomEngine::Path()
{
    return AppInfo::InProgramFolder(AppInfo::CustomEngineFileName());
}

void CustomEngine::CreateCustomConfig(const QString &name, const QString &homePage)
{
    const std::pair<QString, QString> items[] = {
        {u"CustomEmulateNetscape"_s, u"-1"_s},
        {u"CustomEngineName"_s, name},
        {u"CustomMainPage"_s, homePage},
        {u"CustomNextPageExtractCode"_s, u"{LookBehindNext}"_s},
        {u"CustomNextPageString"_s, u"<!--NextPage-->"_s},
        {u"CustomNoMatchesFound"_s, u"<!--NoResults-->"_s},
        {u"CustomOutputBeginString"_s, u"<!--BeginOutput-->"_s},
        {u"CustomOutputEndString"_s, u"<!--EndOutput-->"_s},
        {u"CustomParsePattern"_s, u"-1"_s},
        {u"CustomPattern"_s, u""_s},
        {u"CustomPositionLinePrefix"_s, u"<BR><BR>"_s},
        {u"CustomRecordBegin"_s, u"<!--BeginRecord-->"_s},
        {u"CustomRecordEnd"_s, u"<!--EndRecord-->"_s},
        {u"CustomRecordPrefix"_s, u"<BR><BR>"_s},
        {u"CustomRecordsReturned"_s, u"10"_s},
        {u"CustomTermSeparator"_s, u"+"_s},
        {u"CustomUseURLUniqueText"_s, u"-1"_s},
    };
    KeyedDataFile store;
    for (const auto &[key, value] : items)
        store.SetValue(key, value);
    store.Save(Path());
    // The next ranking mission loads the new definition.
    GlobalModule::CustomEngineStore.reset();
}
