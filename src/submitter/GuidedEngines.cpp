#include "submitter/GuidedEngines.h"

#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "engines/URLModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using CommonProcs::MakeSafeName;
using TextFunctions::LeadingInt;
using TextFunctions::SameText;

namespace {
const QString CustomListKey = u"CustomEngineList"_s;
/// The values of an engine in the file; their keys begin with its safe name.
const std::pair<QString, QString CustomGuidedEngine::*> CustomValues[] = {
    {u"SubmissionURL"_s, &CustomGuidedEngine::SubmissionURL},
    {u"HelpURL"_s, &CustomGuidedEngine::HelpURL},
    {u"TitleLimit"_s, &CustomGuidedEngine::TitleLimit},
    {u"DescriptionLimit"_s, &CustomGuidedEngine::DescriptionLimit},
};

/// Engine names and the addresses of their guides.
using GuideList = CCollectionEx<QString>;

GuideList ReadGuideList(const QString &text)
{
    GuideList guides;
    for (const QString &entry : text.split(u',')) {
        if (const QString name = entry.section(u'=', 0, 0).trimmed(); !name.isEmpty())
            guides.AddIfMissing(entry.section(u'=', 1).trimmed(), name);
    }
    return guides;
}

QString GuideListText(const GuideList &guides)
{
    QStringList entries;
    for (const QString &name : guides.Keys())
        entries.append(name + u'=' + QString(guides.Item(name)).replace(u',', "%2C"_L1));
    return entries.join(", "_L1);
}

QString CustomFilePath()
{
    return AppInfo::InProgramFolder(u"CustomEngine.cfg"_s);
}

enum class Purpose { Reading, Changing };

/// A file that cannot be read holds no engines, but it is not overwritten either.
KeyedDataFile LoadCustomFile(Purpose purpose)
{
    KeyedDataFile file;
    const QString path = CustomFilePath();
    if (!file.Load(path) && purpose == Purpose::Changing && CommonProcs::FileExists(path))
        throw RunTimeError(ErrorNumber::PathFileAccess, u"GuidedEngines"_s,
                           u"Unable to read %1."_s.arg(path));
    return file;
}

CustomGuidedEngine ReadCustomValues(const KeyedDataFile &file, const QString &name)
{
    CustomGuidedEngine engine{name};
    for (const auto &[key, member] : CustomValues)
        engine.*member = file.GetText(MakeSafeName(name) + key);
    return engine;
}

/// With the limits that are known of the search engine which it feeds.
GuidedEngine EngineWithLimits(const QString &name)
{
    const QString reporterName = SiteDefinition(name).Text(u"ReporterName").section("\r\n"_L1, 0, 0);
    const auto limit = [record = reporterName.isEmpty() ? name : reporterName](const QString &text) {
        const CDataStore &averages = GlobalModule::EngineAveragesPT;
        return SubmissionTexts::Limit{
            LeadingInt(averages.GetValue(record, text + " Max Length in characters"_L1)),
            LeadingInt(averages.GetValue(record, text + " Max Length in words"_L1))};
    };
    return {.Name = name, .TitleLimit = limit(u"Title"_s), .DescriptionLimit = limit(u"Meta Description"_s)};
}

GuidedEngine BuiltInEngine(const QString &name, const QString &guide)
{
    GuidedEngine engine = EngineWithLimits(name);
    engine.SubmitAddress = URLModule::GetSubmitAddress(MakeSafeName(name));
    engine.GuideAddress = guide;
    return engine;
}

GuidedEngine CustomEngine(const CustomGuidedEngine &custom, const QString &guide)
{
    GuidedEngine engine = EngineWithLimits(custom.Name);
    engine.IsCustom = true;
    engine.SubmitAddress = custom.SubmissionURL;
    engine.GuideAddress = guide.isEmpty() ? custom.SubmissionURL : guide;
    if (const int characters = LeadingInt(custom.TitleLimit); characters > 0)
        engine.TitleLimit.MaxChars = characters;
    if (const int characters = LeadingInt(custom.DescriptionLimit); characters > 0)
        engine.DescriptionLimit.MaxChars = characters;
    return engine;
}
} // namespace

QList<GuidedEngine> GuidedEngines::LoadGuidedEngines()
{
    const GuideList builtIn = ReadGuideList(SiteDefinition().Text(u"GuidedSubmissionList"));
    const KeyedDataFile file = LoadCustomFile(Purpose::Reading);
    const GuideList custom = ReadGuideList(file.GetText(CustomListKey));

    QList<GuidedEngine> engines;
    for (const QString &name : builtIn.Keys())
        engines.append(BuiltInEngine(name, builtIn.Item(name)));
    for (const QString &name : custom.Keys()) {
        if (!builtIn.Exists(name))
            engines.append(CustomEngine(ReadCustomValues(file, name), custom.Item(name)));
    }
    return engines;
}

CustomGuidedEngine GuidedEngines::ReadCustomEngine(const QString &name)
{
    return ReadCustomValues(LoadCustomFile(Purpose::Reading), name);
}

QString GuidedEngines::NameProblem(const QString &name)
{
    const QString safeName = MakeSafeName(name);
    if (safeName.isEmpty() || name.contains(u',') || name.contains(u'='))
        return u"An engine name needs a letter or a digit, and cannot contain \",\" or \"=\"."_s;

    for (const GuidedEngine &other : LoadGuidedEngines()) {
        // Engines of one safe name would share their values in the file.
        const bool isTaken = other.IsCustom
            ? !SameText(other.Name, name) && SameText(MakeSafeName(other.Name), safeName)
            : SameText(other.Name, name);
        if (isTaken)
            return u"The list already has the engine \"%1\". Please choose another name."_s.arg(other.Name);
    }
    return {};
}

void GuidedEngines::UpdateCustomEngineConfig(const CustomGuidedEngine &engine)
{
    KeyedDataFile file = LoadCustomFile(Purpose::Changing);
    file.Change([&] {
        GuideList guides = ReadGuideList(file.GetText(CustomListKey));
        guides.AddIfMissing({}, engine.Name);
        guides.Item(engine.Name) = engine.HelpURL;
        file.SetValue(CustomListKey, GuideListText(guides));
        for (const auto &[key, member] : CustomValues)
            file.SetValue(MakeSafeName(engine.Name) + key, engine.*member);
    });
}

void GuidedEngines::DeleteCustomEngine(const QString &name)
{
    KeyedDataFile file = LoadCustomFile(Purpose::Changing);
    bool isEmpty = false;
    file.Change([&] {
        GuideList guides = ReadGuideList(file.GetText(CustomListKey));
        if (guides.Exists(name))
            guides.Remove(name);
        isEmpty = guides.Count() == 0;
        file.SetValue(CustomListKey, GuideListText(guides));
        for (const auto &[key, member] : CustomValues)
            file.DeleteValue(MakeSafeName(name) + key);
    });
    if (isEmpty)
        CommonModule::RemoveFile(CustomFilePath());
}
