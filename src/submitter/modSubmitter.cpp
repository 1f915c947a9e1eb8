#include "submitter/modSubmitter.h"

#include "core/GlobalModule.h"
#include "core/SiteDefinition.h"
#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace {

const QStringList AccountData{u"{@UserName}"_s, u"{@Password}"_s};
const QStringList ContactData{u"{@Company}"_s, u"{@Address}"_s,     u"{@City}"_s,
                              u"{@State}"_s,   u"{@Zip}"_s,         u"{@Telephone}"_s,
                              u"{@Fax}"_s,     u"{@WebSiteType}"_s, u"{@AdultContent}"_s};
const QStringList SiteTextData{u"{@Keyword"_s, u"{@WebSiteTitle}"_s,
                               u"{@Description}"_s}; // keywords also by number

QStringList EnginesWithExtendedData(const SubmitterPages &rows)
{
    QStringList engines = SelectedEngines(rows);
    engines.removeIf(
        [](const QString &engine) { return !SiteDefinition(engine).Boolean(u"RequiresExtendedData"); });
    return engines;
}

bool AnyPatternHolds(const QStringList &engines, const QStringList &placeholders)
{
    return std::ranges::any_of(engines, [&](const QString &engine) {
        const QString pattern = SiteDefinition(engine).Text(u"Pattern");
        return std::ranges::any_of(placeholders, [&](const QString &one) { return pattern.contains(one); });
    });
}

/// The engine's notice, unless the program has reached the version from which on it is void.
QString NoticeFor(const QString &notice, const QString &voidFrom, double programVersion)
{
    const double version = TextFunctions::Val(voidFrom);
    constexpr double Precision = 10000;
    return version > 0 && std::round(programVersion * Precision) >= std::round(version * Precision)
        ? QString()
        : notice;
}
} // namespace

namespace modSubmitter {

QStringList Engines()
{
    QStringList engines =
        CommonProcs::Tokens(GlobalModule::SubmitterEngineStore.GetText(GlobalModule::EngineListKey), u","_s);
    engines.removeAll(QString());
    return engines;
}

QString AddEngineBulletin(const QString &engine, const QString &suffix)
{
    const SiteDefinition site(engine);
    QString bulletin = site.Text(u"EngineBulletin").trimmed();
    if (bulletin.isEmpty())
        bulletin = site.Store().GetText(site.Key(u"EngineBulletin"_s + suffix)).trimmed();
    const int revision = AppInfo::Revision();
    const double version =
        std::nearbyint(AppInfo::Minor() * 100 + (revision >= 100 ? revision / 100.0 : revision));
    bulletin = NoticeFor(bulletin, site.Text(u"BulletinPriorToVersion"), version);
    return bulletin.isEmpty() ? QString()
                              : "<!--BeginBulletin-->\r\n"_L1 + bulletin + "\r\n<!--EndBulletin-->"_L1;
}

QString GetEngineDisabledNotice(const QString &engine)
{
    const int major = AppInfo::Major() == 0 ? 3 : AppInfo::Major();
    const SiteDefinition site(engine);
    return NoticeFor(site.Text(u"EngineDisabled").trimmed(), site.Text(u"DisabledPriorToVersion"),
                     major * 10000 + AppInfo::Minor() + AppInfo::Revision() / 10000.0);
}

bool HideKeywordTab()
{
    return !AnyPatternHolds(Engines(), SiteTextData);
}

bool HideUsername()
{
    return !AnyPatternHolds(Engines(), AccountData);
}

QString GetExtendedEngineList(const SubmitterPages &rows)
{
    QString list = u"\r\n"_s;
    for (const QString &engine : EnginesWithExtendedData(rows))
        list += engine + "\r\n"_L1;
    return list;
}

bool SelectedEnginesNeedExtendedData(const SubmitterPages &rows)
{
    return !EnginesWithExtendedData(rows).isEmpty();
}

bool SitesNeedContactData(const SubmitterPages &rows)
{
    return AnyPatternHolds(SelectedEngines(rows), ContactData + AccountData);
}

bool SitesNeedSiteTexts(const SubmitterPages &rows)
{
    return AnyPatternHolds(SelectedEngines(rows), SiteTextData);
}

bool SitesNeedKeywords(const SubmitterPages &rows)
{
    return AnyPatternHolds(SelectedEngines(rows), {u"{@Keywords}"_s});
}

QStringList SitesNeedingUserName(const SubmitterPages &rows)
{
    QStringList engines = SelectedEngines(rows);
    engines.removeIf([](const QString &engine) { return !AnyPatternHolds({engine}, {u"{@UserName}"_s}); });
    return engines;
}

QStringList UserNameHints(const SubmitterPages &rows)
{
    QStringList hints;
    for (const QString &engine : SitesNeedingUserName(rows))
        hints += SiteDefinition(engine).Text(u"UserNameHint");
    hints.removeAll(QString());
    return hints;
}

QString SplitAtAliasMarker(const QString &category, bool after)
{
    constexpr QLatin1StringView Marker("{@Alias}");
    const qsizetype at = category.indexOf(Marker, 0, Qt::CaseInsensitive);
    if (at < 0)
        return category;
    return after ? category.mid(at + Marker.size()) : category.left(at);
}
} // namespace modSubmitter
