#include "engines/RecordRules.h"

#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "core/modHTMLCharEncoding.h"
#include "engines/EngineMacros.h"
#include "engines/CEngineConfig.h"
#include "engines/EngineClass.h"
#include "engines/EngineText.h"
#include "engines/PagePatterns.h"
#include "engines/Reports1.h"
#include "engines/RuleLines.h"
#include "engines/URLModule.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/Localisation.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;

namespace {
constexpr auto UrlStart = "<!--UrlStart-->"_L1;

QStringList KeptTags(const EngineDefinition &engine)
{
    QString names = engine.Text(u"StripHTMLExcludedTags");
    names.remove(u'<').remove(u'>');
    return RuleLines::Trimmed(CommonModule::UpperCaseText(names));
}

bool IsBlank(const QString &record)
{
    return TextFunctions::Trim(QString(record).remove(u'\r').remove(u'\n')).isEmpty();
}
} // namespace

RecordRules::RecordRules(CEngineConfig &config)
    : m_config(config)
    , m_keepAllTags(EngineDefinition().Number(u"DontStripHTMLTags") != 0
                    || config.GetNumber(u"DontStripHTMLTags"_s, u"0"_s) != 0)
{
    m_keptTags = KeptTags(EngineDefinition(config.SearchEngine()));
    if (m_keptTags.isEmpty())
        m_keptTags = KeptTags(EngineDefinition());
}

QString RecordRules::Item(const QString &name, bool sponsored) const
{
    return m_config.GetValue(sponsored ? u"Sponsored"_s + name : name);
}

bool RecordRules::IsSponsored(const QString &record) const
{
    const QString patterns = m_config.GetValue(u"SponsoredListing"_s);
    return !patterns.isEmpty() && MissionModule::MatchesAnyPattern(m_config.SearchEngine(), patterns, record);
}

bool RecordRules::IsExcludedRecord(const QString &record, bool sponsored) const
{
    const QString patterns = Item(u"ExcludeRecordString"_s, sponsored);
    return !record.isEmpty() && !patterns.isEmpty()
        && MissionModule::MatchesAnyPattern(m_config.SearchEngine(), patterns, record);
}

QString RecordRules::ExpandMacros(const EngineClass &job, const QString &rules, const QString &record) const
{
    if (!rules.contains(u'{'))
        return rules;
    const QString label = u"KW: %1, NumMatches: %2"_s.arg(
        job.Url().isEmpty() ? job.Keyword() : job.URLUniqueString, QString::number(job.NumMatches));
    return GlobalModule::ExpandEngineMacros(
        rules, {record, m_config.SearchEngine(), GlobalModule::RankingSearchType, label});
}

QString RecordRules::ApplyStripRules(const EngineClass &job, const QString &record, const QString &blockRules,
                                     const QString &stringRules) const
{
    QString text = record;
    if (!blockRules.isEmpty())
        text = MissionModule::ApplyStripBlockRules(ExpandMacros(job, blockRules, text), text);
    if (!stringRules.isEmpty())
        text = MissionModule::ApplyStripStringRules(ExpandMacros(job, stringRules, text), text);
    return text;
}

/// Answers of a search web API have no links of their own.
QString RecordRules::WebApiRecord(const QString &record) const
{
    const auto part = [&](const QString &name) {
        return MissionModule::GetTextBetween(record, m_config.GetValue(u"Soap%1Begin"_s.arg(name)),
                                             m_config.GetValue(u"Soap%1End"_s.arg(name)));
    };
    if (EngineDefinition(m_config.SearchEngine()).Text(u"StripURLBegin").isEmpty())
        URLModule::SetEngineValue(m_config.SearchEngine(), u"StripURLBegin"_s, UrlStart);
    const QString title = part(u"Title"_s);
    const QString snippet = part(u"Snippet"_s);
    const QString url = part(u"Url"_s);
    const QString link = u"<a href=\""_s + url + u"\">"_s;
    const QString text = title.isEmpty() && snippet.isEmpty()
        ? link + UrlStart + url + u"</a>"_s
        : link + title + u"</a><br>"_s + snippet + u"<br>"_s + UrlStart + url;
    return modHTMLCharEncoding::DecodeHtmlEntities(text);
}

QString RecordRules::CleanRecord(const EngineClass &job, const QString &record, bool sponsored) const
{
    QString text = IsBlank(record) ? QString() : TextFunctions::Trim(record);
    if (!job.SoapRequestEnvelope.isEmpty())
        text = WebApiRecord(text);

    const auto global = [&](const QString &name, const QString &switchedOffBy) {
        return CommonProcs::TextToBoolean(m_config.GetValue(switchedOffBy, u"0"_s)) ? QString()
                                                                                    : m_config.GetValue(name);
    };
    text = ApplyStripRules(job, text, global(u"GlobalActiveRecordStripBlock"_s, u"DisableGlobalActiveRSB"_s),
                           global(u"GlobalActiveRecordStripString"_s, u"DisableGlobalActiveRSS"_s));
    text = ApplyStripRules(job, text, Item(u"RecordStripBlock"_s, sponsored),
                           Item(u"RecordStripString"_s, sponsored));
    if (!m_keepAllTags)
        text = Reports1::StripHtmlTagsExcept(text, m_keptTags);
    return m_config.GetNumber(u"LinkCGIDecode"_s, u"-1"_s) == 0 ? text : DecodeUrlEscapes(text);
}

QString RecordRules::Decorate(const EngineClass &job, QString &record, bool sponsored) const
{
    const QString lineEnd = u"\r\n"_s;
    QString text;
    if (const QString prefix = Item(u"RecordPrefix"_s, sponsored); !prefix.isEmpty())
        text = ExpandMacros(job, prefix, record) + lineEnd;
    const QString suffix = Item(u"RecordSuffix"_s, sponsored);
    if (suffix.isEmpty())
        return text + record;
    record = CommonProcs::Replace(record, suffix, {}, Qt::CaseInsensitive);
    return text + record + ExpandMacros(job, suffix, record) + lineEnd;
}

QString DecodeUrlEscapes(const QString &text)
{
    if (!text.contains(u'%'))
        return text;
    const auto digit = [&](qsizetype at) {
        const char16_t c = at < text.size() ? text.at(at).unicode() : u' ';
        const char16_t lower = c | 0x20;
        return c >= u'0' && c <= u'9' ? c - u'0' : lower >= u'a' && lower <= u'f' ? lower - u'a' + 10 : -1;
    };
    QString decoded;
    decoded.reserve(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        const int high = text.at(i) == u'%' ? digit(i + 1) : -1;
        const int low = high < 0 ? -1 : digit(i + 2);
        const char code = char(high * 16 + low);
        if (low < 0 || QByteArrayView("<>\"'").contains(code)) {
            decoded += text.at(i);
            continue;
        }
        decoded += Localisation::BytesToText(QByteArrayView(&code, 1));
        i += 2;
    }
    return decoded;
}
