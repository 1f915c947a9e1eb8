#include "core/Switches.h"

#include "platform/CommonProcs.h"
#include "platform/SettingsFile.h"
#include "platform/TextFunctions.h"

using TextFunctions::Val;

namespace {
constexpr QStringView Application = u"Application";
constexpr QStringView Settings = u"Settings";
constexpr QStringView CheckUpdate = u"Check Update";
constexpr QStringView Ranking = u"Zevazezu";

bool IsYes(const QString &stored, const Switch &item)
{
    return stored == item.Yes;
}

bool IsYesInAnyCase(const QString &stored, const Switch &item)
{
    return TextFunctions::SameText(stored, item.Yes);
}

bool IsNotNo(const QString &stored, const Switch &item)
{
    return stored != item.No;
}

bool IsNumber(const QString &stored, const Switch &)
{
    return Val(stored) != 0;
}

bool IsNoNumber(const QString &stored, const Switch &)
{
    return Val(stored) == 0;
}

/// Any other text is the name of a web interface.
bool IsOtherName(const QString &stored, const Switch &item)
{
    const QString name = TextFunctions::Trim(stored);
    return !name.isEmpty() && !TextFunctions::SameText(name, item.No);
}
} // namespace

bool Switch::IsOn() const
{
    return Means(SettingsFile::Read(Section, Key, (Default ? Yes : No).toString()), *this);
}

void Switch::Set(bool on) const
{
    SettingsFile::Write(Section, Key, (on ? Yes : No).toString());
}

namespace Switches {
const Switch Toolbar{Application, u"Toolbar", u"ON", u"OFF", true, IsYesInAnyCase};
const Switch UseSmallToolbar{Application, u"UseSmallToolbar", u"TRUE", u"FALSE", true, IsNotNo};
const Switch OutlookBar{Application, u"OutlookBar", u"ON", u"OFF", true, IsYes};
const Switch ShowAbout{Settings, u"ShowAbout", u"TRUE", u"FALSE", true, IsYesInAnyCase};
const Switch ShowStartPage{Settings, u"ShowStartPage", u"TRUE", u"FALSE", true, IsYesInAnyCase};
const Switch AutoConnectInternet{CheckUpdate, u"AutoConnectInternet", u"ON", u"OFF", false, IsYes};
const Switch UpdateCheck{CheckUpdate, u"UpdateCheck", u"ON", u"OFF", true, IsNotNo};
// The file keeps whether these are switched off.
const Switch Bulletins{CheckUpdate, u"DisableBulletins", u"OFF", u"ON", true, IsNotNo};
const Switch OpenMissionForm{
    Application, u"SuppressMissionTypeSelection",
    u"0",        u"1",
    true,        [](const QString &stored, const Switch &) { return !CommonProcs::TextToBoolean(stored); }};
const Switch GoogleAPIPrompt{Ranking, u"DontPromptGoogleAPIWarning", u"0", u"1", true, IsNoNumber};
const Switch AlwaysUseGoogleAPI{u"GOOGLE",  u"UseAlternateEngine", u"Google Web API", u"Google", false,
                                IsOtherName};

const Switch DownloadBetas{CheckUpdate, u"DownloadBetas", u"1", u"0", true, IsNumber};
const Switch UseExternalBrowser{Application, u"UseExternalBrowser", u"1", u"0", false, IsNotNo};
const Switch ViewResults{Settings, u"ViewResults", u"1", u"0", false, IsNumber};
const Switch SlowSearch{Ranking, u"SlowSearch",
                        u"1",    u"0",
                        false,   [](const QString &stored, const Switch &) { return Val(stored) == 1; }};
const Switch UseLastFolder{
    u"Default Path", u"Application", u"1", u"0", false, [](const QString &stored, const Switch &) {
        return Val(stored) > 0;
    }};
} // namespace Switches

int SearchDelays::Min()
{
    return SettingsFile::ReadInt(Ranking, u"MinSearchDelay", UsualMin);
}

int SearchDelays::Max()
{
    return SettingsFile::ReadInt(Ranking, u"MaxSearchDelay", UsualMax);
}
