#include "toolhosts/windows/HostedTools.h"

#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/FailSafe.h"
#include "platform/RunTimeError.h"

#include <QFile>
#include <QPluginLoader>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {
ICtlEvents *s_mainWindow = nullptr;

bool IsOfThisBuild(const ToolApp &tool)
{
    constexpr int Fraction = 10000;
    return std::llround(tool.Version() * Fraction) % Fraction == AppInfo::Revision();
}

/// Null without the tool; the error log tells why one that is there cannot be used.
template <class App> App *Load(const QString &plugin)
{
    const QString path = AppInfo::InProgramFolder(plugin + ".so"_L1);
    if (!s_mainWindow || !QFile::exists(path))
        return nullptr;
    QPluginLoader loader(path);
    App *tool = qobject_cast<App *>(loader.instance());
    if (!tool || !IsOfThisBuild(*tool)) {
        FailSafe::Note(u"%1 is not used. %2"_s.arg(
            path, loader.isLoaded() ? u"It was made for another build."_s : loader.errorString()));
        return nullptr;
    }
    tool->SetCallBack(*s_mainWindow);
    return tool;
}

void HandOverSettings(TagsmithApp &tool)
{
    tool.SetProgramPath(GlobalModule::GetWebPageEditorPath().trimmed());
    tool.SetPageExtensions(GlobalModule::WebpageExtensions());
}

TagsmithApp *FindTagsmith()
{
    static TagsmithApp *const tool = Load<TagsmithApp>(u"KVTsCtl"_s);
    return tool;
}

CloakwellApp *FindCloakwell()
{
    static CloakwellApp *const tool = Load<CloakwellApp>(u"KVCwCtl"_s);
    return tool;
}

TethermarkApp *FindTethermark()
{
    static TethermarkApp *const tool = Load<TethermarkApp>(u"KVTkCtl"_s);
    return tool;
}

template <class App> App &Required(App *tool, const QString &name)
{
    if (!tool)
        throw RunTimeError(ErrorNumber::ObjectNotSet, u"HostedTools"_s, u"%1 is not installed."_s.arg(name));
    return *tool;
}
} // namespace

bool GlobalModule::IsTagsmithAvailable()
{
    return FindTagsmith() != nullptr;
}

bool GlobalModule::IsCloakwellAvailable()
{
    return FindCloakwell() != nullptr;
}

bool GlobalModule::IsTethermarkAvailable()
{
    return FindTethermark() != nullptr;
}

namespace HostedTools {

void SetCallBack(ICtlEvents &mainWindow)
{
    s_mainWindow = &mainWindow;
}

TagsmithApp &Tagsmith()
{
    TagsmithApp &tool = Required(FindTagsmith(), u"Tagwarden"_s);
    if (!tool.IsSetUp())
        HandOverSettings(tool);
    return tool;
}

CloakwellApp &Cloakwell()
{
    return Required(FindCloakwell(), u"Cloak Well"_s);
}

TethermarkApp &Tethermark()
{
    return Required(FindTethermark(), u"Tether Mark"_s);
}

void ApplySettings()
{
    if (TagsmithApp *tool = FindTagsmith())
        HandOverSettings(*tool);
}

void ShowHelp(QStringView helpFile, int topic)
{
    s_mainWindow->ShowHelpIDFromFile(topic, AppInfo::InProgramFolder(helpFile.toString()));
}
} // namespace HostedTools
