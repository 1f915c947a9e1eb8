#include "missions/Bulletins.h"

#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "core/Switches.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/SettingsFile.h"

using namespace Qt::StringLiterals;

namespace {

constexpr QStringView Section = u"Check Update";
/// Tells the bulletin from a page that the user has named so.
const QString Mark = u"<!--Bulletin of Rankora-->"_s;

QString ReplaceAnyCase(const QString &text, const QString &find, const QString &value)
{
    return CommonProcs::Replace(text, find, value, Qt::CaseInsensitive);
}
} // namespace

namespace MissionModule {

bool PrepareBulletinPage(const BulletinPage &page)
{
    const double today = Dates::Today();
    if (CommonProcs::TextToDate(SettingsFile::Read(Section, u"AllowBulletinAfter")) > today
        || !CommonProcs::FileExists(page.Source))
        return false;

    CFile source;
    source.OpenFile(page.Source, CFile::ReadBytes);
    QString text = source.ReadFile();
    source.CloseFile();

    if (!page.MenuPage.isEmpty())
        text = ReplaceAnyCase(text, u"menu.htm"_s, page.MenuPage);
    const QString name = GlobalModule::ProgramStore.GetText(u"UserName"_s);
    const QStringList words = name.split(u' ', Qt::SkipEmptyParts);
    text = CommonProcs::FormatMessage(text,
                                      {{u"{NAME}"_s, name},
                                       {u"{FIRST}"_s, words.value(0)},
                                       {u"{LAST}"_s, words.size() > 1 ? words.last() : QString()}});
    text = ReplaceAnyCase(text, u"{DATE}"_s, Dates::Format(today, u"Short Date"_s));
    const QString prefix = page.IsKnowledgeBase ? u"KB"_s : QString();
    const int offerDays = SettingsFile::ReadInt(Section, prefix + u"OfferExpireDays"_s, 7);
    text = ReplaceAnyCase(text, u"{EXPIREDATE}"_s, Dates::Format(today + offerDays, u"Short Date"_s));

    CFile target;
    target.OpenFile(page.Target, CFile::WriteText);
    target.WriteLine(text + Mark);
    target.CloseFile();
    CommonModule::RemoveFile(page.Source);

    const QString daysKey = prefix + u"DaysBetweenBulletins"_s;
    const int days = SettingsFile::ReadInt(Section, daysKey);
    const QString next = days > 0 ? CommonProcs::DateToText(today + days) : QString();
    SettingsFile::Write(Section, daysKey, u"0"_s);
    SettingsFile::Write(Section, u"AllowBulletinAfter", next);
    return true;
}

QString BulletinIn(const QString &folder)
{
    const QString page = CommonProcs::PathJoin(folder, u"bulletin.htm"_s);
    return CommonProcs::FileExists(page) && GlobalModule::ReadFileInDeclaredCharset(page).contains(Mark)
        ? page
        : QString();
}

QString PrepareBulletins(const QString &folder, const QString &menuPage)
{
    const QString target = CommonProcs::PathJoin(folder, u"bulletin.htm"_s);
    const QString general = AppInfo::InProgramFolder(u"bulletin2.htm"_s);
    const QString knowledge = AppInfo::InProgramFolder(u"kbbulletin.htm"_s);
    if (const QString old = BulletinIn(folder); !old.isEmpty())
        CommonModule::RemoveFile(old);

    if (!Switches::Bulletins.IsOn()) {
        CommonModule::RemoveFile(general);
        CommonModule::RemoveFile(knowledge);
        return {};
    }
    if (CommonProcs::FileExists(target))
        return {};
    if (PrepareBulletinPage({general, target, menuPage, false}))
        return u"Bulletin"_s;
    return PrepareBulletinPage({knowledge, target, menuPage, true}) ? u"KBBulletin"_s : QString();
}

void MarkBulletinSeen(const QString &key)
{
    if (!key.isEmpty())
        SettingsFile::Write(Section, key, SettingsFile::Read(Section, key + u"Temp"_s, u"0"_s));
}
} // namespace MissionModule
