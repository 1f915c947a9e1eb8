#include "engines/CEngineConfig.h"

#include "core/GlobalModule.h"
#include "engines/EngineNotices.h"
#include "engines/RuleLines.h"
#include "engines/URLModule.h"
#include "platform/CommonModule.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;
using URLModule::GetEngineValue;

namespace {

/// What an item is when the definition and the caller leave it open.
const QHash<QString, QString> &BuiltInDefaults()
{
    static const QHash<QString, QString> defaults{
        {u"OutputBegin"_s, u"<HTML"_s},       {u"OutputEnd"_s, u"</HTML>"_s},
        {u"URLStartChar"_s, u"\""_s},         {u"URLStartString"_s, u"http://"_s},
        {u"StripURLEnd"_s, u"\""_s},          {u"StartOfPageString"_s, u"<HTML"_s},
        {u"EndOfPageString"_s, u"</HTML>"_s},
    };
    return defaults;
}

/// An item that holds for all engines.
QString Stored(const QString &key, const QString &defaultText = {})
{
    return GlobalModule::EngineDefinitionStore.GetText(key, defaultText);
}

} // namespace

void CEngineConfig::Initialize(const QString &packName)
{
    if (packName == m_engine)
        return;
    m_engine = packName;
    m_cache.clear();
}

QString CEngineConfig::GetValue(const QString &name, const QString &defaultText)
{
    const std::pair key(name, defaultText);
    const auto known = m_cache.constFind(key);
    if (known != m_cache.constEnd())
        return *known;
    const QString value = Read(name, defaultText.isEmpty() ? BuiltInDefaults().value(name) : defaultText);
    // A missing text for empty pages is worth a word each time.
    if (!name.startsWith("NoMatchesFound"_L1))
        m_cache.insert(key, value);
    return value;
}

double CEngineConfig::GetNumber(const QString &name, const QString &defaultText)
{
    return TextFunctions::Val(GetValue(name, defaultText));
}

QString CEngineConfig::Read(const QString &name, const QString &defaultText)
{
    if (name.startsWith("GlobalActiveRecordStrip"_L1))
        return Stored(name);
    if (name == "NoMatchesFound"_L1)
        return ReadNoMatchesFound(defaultText);
    if (name == "OutputBegin"_L1 || name == "OutputEnd"_L1) {
        const QString several = GetEngineValue(m_engine, name + "Multiple"_L1);
        const bool counts = !several.isEmpty() && (name == "OutputBegin"_L1 || several != defaultText);
        return counts ? several : GetEngineValue(m_engine, name + "String"_L1, defaultText);
    }

    const QString value = GetEngineValue(m_engine, name, defaultText);
    if (name == "RecordsReturned"_L1)
        return TextFunctions::Val(value) > 0 ? value : u"10"_s;
    if (name.startsWith("Sponsored"_L1) && name != "SponsoredListing"_L1)
        return JoinWithRegular(name, value);
    if (!value.isEmpty())
        return value;
    if (name == "RecordPrefix"_L1 || name == "RecordSuffix"_L1)
        return Stored(name, defaultText);
    return name == "NoMatchesFoundForURL"_L1 ? GetValue(u"NoMatchesFound"_s) : value;
}

QString CEngineConfig::ReadNoMatchesFound(const QString &defaultText) const
{
    const QString value = GetEngineValue(m_engine, "NoMatchesFound"_L1, defaultText);
    if (!value.isEmpty())
        return value;
    const QString message =
        GetLocalizedText(12804, u"ERROR: NoMatchesFound entry was not found in the rk_eng2.cfg for %1."_s,
                         {{u"%1"_s, m_engine}});
    modRankora::TellAboutEngine(message, GetLocalizedText(12805, u"Missing Datafile value"_s));
    return u"No Matches Found"_s;
}

QString CEngineConfig::JoinWithRegular(const QString &name, const QString &value)
{
    static const QStringList joined{u"OutputBegin"_s, u"OutputEnd"_s,         u"RecordBegin"_s,
                                    u"RecordEnd"_s,   u"RecordStripString"_s, u"RecordStripBlock"_s};
    const QString regularName = name.mid(QStringView(u"Sponsored").size());
    if (!joined.contains(regularName))
        return value.isEmpty() ? GetValue(regularName) : value;
    const QString marker = u"{DontIncludeRegular}"_s;
    if (value.contains(marker, Qt::CaseInsensitive))
        return QString(value).remove(marker);
    // Without an empty line, which would end some rules and be one in others.
    QStringList parts{value, GetValue(regularName)};
    parts.removeAll(QString());
    return parts.join(RuleLines::LineEnd);
}
