#include "reportstore/CommonFunctions.h"

#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/Profile.h"
#include "reportstore/Meta.h"

#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {
QString getGuidChecksum(const QString &text)
{
    int sum = 0;
    for (const char byte : Localisation::TextToBytes(text))
        sum += uchar(byte) - '0';
    return QString::number(sum);
}
} // namespace

namespace CommonFunctions {

QString GetKeyValue(const QString &file, const QString &section, const QString &key,
                    const QString &defaultText)
{
    return Profile(file, Localisation::Ansi).Get(section, key, defaultText).left(249);
}

void WriteNewKeyValue(const QString &file, const QString &section, const QString &key, const QString &value)
{
    Profile::Change(
        file, [&](Profile &settings) { settings.Set(section, key, value); }, Localisation::Ansi);
}

bool isValidConfigFile(const QString &file, bool relax)
{
    const Profile settings(file, Localisation::Ansi);
    const auto value = [&](const QString &key) { return settings.Get(ExportSection, key, AbsentKey); };
    const auto noneEmpty = [&](const QStringList &keys) {
        return std::ranges::none_of(keys, &QString::isEmpty, value);
    };
    const bool isRequest = noneEmpty({u"username"_s, u"password"_s, u"saveAsPath"_s})
        && value(u"Source"_s).toLower() == "excel"_L1;
    return (relax || isRequest) && settings.Get(u"Main"_s, u"numExports"_s) == "1"_L1
        && value(u"Format"_s) == "mdb"_L1 && value(u"numReports"_s) == "1"_L1
        && noneEmpty({u"ServerUrl"_s, u"profile"_s, u"dateRangeType"_s, u"template"_s, u"report1"_s,
                      u"numTableItems"_s, u"numTableItemsDim2"_s, u"allMeasures"_s, u"trending"_s,
                      u"locale"_s});
}

QString CleanGuid(QString text)
{
    static const QRegularExpression others(u"[^0-9a-zA-Z]"_s);
    return text.remove(others);
}

QString CleanPath(QString path)
{
    static const QRegularExpression separators(uR"([/\\]+)"_s);
    return CommonProcs::NormalizePath(path.replace(separators, u"/"_s));
}

bool isDoubleByteCharSet(const QString &characterSet)
{
    return QStringList{u"SHIFT_JIS"_s, u"EUC-KR"_s, u"GB2312"_s, u"BIG5"_s}.contains(characterSet.toUpper());
}

QString MakeInternalReportGuid(const QString &serverGuid)
{
    return getGuidChecksum(serverGuid).leftJustified(4, u'0', true) + u"LL"_s + serverGuid;
}

QString StripInternalReportGuidPrefix(const QString &internalGuid)
{
    return internalGuid.mid(6);
}

QString getDataMDBBaseName(const Meta &meta)
{
    return u"llDATA_"_s + (CleanGuid(meta.profileguid) + u'_' + CleanGuid(meta.internalreportguid)).left(57);
}

} // namespace CommonFunctions

bool BucketFunctions::isValidPeriodType(const QString &periodType)
{
    return QStringList{u"daily"_s, u"weekly"_s, u"monthly"_s, u"quarterly"_s, u"yearly"_s}.contains(
        periodType.toLower());
}
