#include "engines/EngineNotices.h"

#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "core/RunLog.h"
#include "platform/AppInfo.h"
#include "platform/Questions.h"
#include "platform/TextFunctions.h"

#include <cmath>

using namespace Qt::StringLiterals;

namespace {

QString Item(const QString &packName, EngineDefinition::Name item)
{
    return TextFunctions::Trim(EngineDefinition(packName).Text(item));
}

/// Whether this program is as new as the version from which on a notice is void.
bool IsVoid(const QString &packName, EngineDefinition::Name versionItem)
{
    const double version = TextFunctions::Val(Item(packName, versionItem));
    const int major = AppInfo::Major() == 0 ? 3 : AppInfo::Major();
    return version > 0
        && std::nearbyint(major * 10000 + AppInfo::Minor() + AppInfo::Revision() / 10000.0) >= version;
}

} // namespace

namespace modRankora {

bool IsEngineDisabled(const QString &packName, QString *message)
{
    const QString reason = Item(packName, u"EngineDisabled");
    const EngineDefinition engine(packName);
    const bool isDisabled = engine.WantsKey()
        ? engine.LacksKey()
        : !reason.isEmpty() && !IsVoid(packName, u"DisabledPriorToVersion");
    if (!isDisabled)
        return false;
    if (message)
        *message += reason;
    return true;
}

bool AppendEngineBulletin(const QString &packName, bool suppress, QString *text)
{
    QString bulletin = Item(packName, u"EngineBulletin");
    const bool mentionsProgram = bulletin.isEmpty() && !suppress;
    if (mentionsProgram)
        bulletin = Item(packName, u"BulletinSuppressExclude");
    if (bulletin.isEmpty() || IsVoid(packName, u"BulletinPriorToVersion"))
        return false;
    bulletin = "<!--BeginBulletin-->\r\n"_L1 + bulletin + "\r\n<!--EndBulletin-->"_L1;
    if (mentionsProgram)
        bulletin = "<!--BeginProgramMention-->"_L1 + bulletin + "<!--EndProgramMention-->"_L1;
    if (text)
        *text += bulletin;
    return true;
}

void TellAboutEngine(const QString &text, const QString &title)
{
    if (GlobalModule::UnattendedRun)
        RunLog::AddMissionRow(text, {});
    else
        Questions::Tell(text, title, Questions::Icon::Warning);
}

} // namespace modRankora
