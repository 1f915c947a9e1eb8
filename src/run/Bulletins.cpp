#include "run/Bulletins.h"

#include "core/CFile.h"
#include "core/GlobalModule.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

#include <QLocale>

using namespace Qt::StringLiterals;

namespace {

const QString Section = u"Check Update"_s;

QString Setting(const QString &key, const QString &defaultText = {})
{
    return CommonProcs::GetProfileString(AppInfo::SettingsFile(), Section, key, defaultText);
}

QString ShortDate(double date)
{
    return QLocale().toString(Dates::ToDateTime(date).date(), QLocale::ShortFormat);
}

QString ReplaceAnyCase(const QString &text, const QString &find, const QString &value)
{
    return CommonProcs::Replace(text, find, value, Qt::CaseInsensitive);
}
} // namespace

namespace MissionModule {

bool PrepareBulletinPage(const BulletinPage &page)
{
    const double today = Dates::Today();
    if (CommonProcs::TextToDate(Setting(u"AllowBulletinAfter"_s)) > today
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
    text = ReplaceAnyCase(text, u"{DATE}"_s, ShortDate(today));
    const QString prefix = page.IsKnowledgeBase ? u"KB"_s : QString();
    const int offerDays = TextFunctions::LeadingInt(Setting(prefix + u"OfferExpireDays"_s, u"7"_s));
    text = ReplaceAnyCase(text, u"{EXPIREDATE}"_s, ShortDate(today + offerDays));

    CFile target;
    target.OpenFile(page.Target, CFile::WriteText);
    target.WriteLine(text);
    target.CloseFile();
    CommonModule::RemoveFile(page.Source);

    const QString daysKey = prefix + u"DaysBetweenBulletins"_s;
    const int days = TextFunctions::LeadingInt(Setting(daysKey));
    const QString next = days > 0 ? CommonProcs::DateToText(today + days) : QString();
    CommonProcs::WriteProfileString(AppInfo::SettingsFile(), Section, daysKey, u"0"_s);
    CommonProcs::WriteProfileString(AppInfo::SettingsFile(), Section, u"AllowBulletinAfter"_s, next);
    return true;
}
} // namespace MissionModule
