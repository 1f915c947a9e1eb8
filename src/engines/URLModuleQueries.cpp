#include "engines/URLModule.h"

#include "core/CCompanyInfo.h"
#include "core/EngineDefinition.h"
#include "core/GlobalModule.h"
#include "engines/EngineClass.h"
#include "engines/EngineNotices.h"
#include "engines/RuleLines.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/TextFunctions.h"

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {

const QString SearchTerm = u"^SearchTerm^"_s;
const QString DomainPrefix = u"Domain: "_s;

bool IsURLSearch(const URLModule::SearchTerms &terms)
{
    return (terms.SearchURLCheck || terms.SearchURLCheck2) && !terms.SearchURLs.isEmpty();
}

URLModule::SearchKind KindOf(const URLModule::SearchTerms &terms)
{
    return IsURLSearch(terms) ? URLModule::URLSearch : URLModule::KeywordSearch;
}

void CountPage(EngineClass &engine, bool nextPage)
{
    engine.nCurrPage = nextPage ? engine.nCurrPage + 1 : 1;
}

QString DomainSearchAddress(EngineClass &engine, const URLModule::SearchTerms &terms, bool nextPage)
{
    QString domain = terms.SearchURLs;
    domain.remove(DomainPrefix);
    if (const qsizetype slash = domain.indexOf(u'/', 1); slash > 0)
        domain.truncate(slash);
    engine.SetUrl(domain);

    QString address = URLModule::GETURLPATTERN(engine, URLModule::DomainSearch, nextPage);
    if (EngineDefinition(engine.PackName()).Text(u"PatternForDomain").isEmpty())
        return address;
    QString uniqueText = terms.URLUniqueString;
    uniqueText.remove(u'"');
    address.replace("^Domain^"_L1, domain);
    return address.replace(SearchTerm, CommonProcs::UrlEncode(uniqueText, false, {}, engine.CodePage));
}

void FillAddress(QString &pattern, const EngineClass &engine, const URLModule::SearchTerms &terms,
                 bool usesUniqueText)
{
    const EngineDefinition definition(engine.PackName());
    const QString &address = terms.SearchURLs;
    QString plain = address;
    if (definition.Boolean(u"NoURLQuotes"))
        plain.remove(u'"');

    const qsizetype slash = address.indexOf(u'/');
    const bool bareDomain = slash < 0 || slash == address.size() - 1;
    const QString domainPrefix = definition.Text(u"DomainSearchPrefix");
    if (!domainPrefix.isEmpty() && bareDomain)
        pattern.replace(SearchTerm, domainPrefix + plain);

    const QString prefix = definition.Text(u"URLPrefix");
    if (!prefix.isEmpty() && !usesUniqueText)
        pattern.replace(SearchTerm, prefix + plain);

    if (engine.PackName() == "HotBot"_L1
        && TextFunctions::SameText(address, QString(u'"' + terms.DomainName + u'"')))
        pattern.replace("DE=2"_L1, "DE=0"_L1);

    if (!usesUniqueText && TextFunctions::LeadingInt(definition.Text(u"RequireHTTPforURL")) != 0) {
        QString withoutQuotes = address;
        withoutQuotes.remove(u'"');
        if (!withoutQuotes.startsWith("http://"_L1, Qt::CaseInsensitive)) {
            while (withoutQuotes.startsWith(u' '))
                withoutQuotes.remove(0, 1);
            pattern.replace(address, "http://"_L1 + withoutQuotes);
        }
    }
}

/// The words of the search, encoded and joined as the engine wants them.
QString TermWords(const EngineClass &engine, const URLModule::SearchTerms &terms, bool usesUniqueText)
{
    const EngineDefinition definition(engine.PackName());
    QString encoded;
    if (usesUniqueText && !terms.URLUniqueString.isEmpty() && !terms.SearchURLs.isEmpty()) {
        QString text = terms.URLUniqueString;
        const bool quotes = definition.Number(u"UseURLUniqueTextQuotes") != 0;
        if (quotes && !text.startsWith(u'"'))
            text = u'"' + text + u'"';
        encoded = CommonProcs::UrlEncode(text, true, {}, engine.CodePage);
    } else if (!terms.SearchKeywords.isEmpty()) {
        encoded = CommonProcs::UrlEncode(terms.SearchKeywords, true, {}, engine.CodePage);
    } else {
        encoded = CommonProcs::UrlEncode(terms.SearchURLs, false, {}, engine.CodePage);
    }

    QString separator = definition.Text(u"TermSeparator");
    if (separator.startsWith(u'"'))
        separator.remove(0, 1);
    if (separator.endsWith(u'"'))
        separator.chop(1);
    QStringList words = CommonProcs::Tokens(encoded, u" "_s, u"\"\""_s);
    words.removeAll(QString());
    for (QString &word : words) // a quoted phrase still holds both
        word.replace(u' ', "%20"_L1).replace(u'"', "%22"_L1);
    return words.join(separator);
}

QString ApplyReplacements(QString address, const QString &rules)
{
    for (const QString &rule : RuleLines::All(rules)) {
        const QStringList parts = rule.split(u"{@Replace}"_s);
        address = CommonProcs::Replace(address, parts.first(), parts.value(1));
    }
    return address;
}

} // namespace

namespace URLModule {

QString GetEngineValue(const QString &packName, const QString &item, const QString &defaultText)
{
    const EngineDefinition engine(packName);
    return engine.Store().GetText(engine.Key(item), defaultText);
}

void SetEngineValue(const QString &packName, const QString &item, const QString &value)
{
    const EngineDefinition engine(packName);
    if (engine.Store().GetText(engine.Key(item)) != value)
        engine.Store().SetValue(engine.Key(item), value);
}

QString GetSubmitAddress(const QString &packName)
{
    const auto &sites = GlobalModule::SubmitterEngineStore;
    const QString site = CommonProcs::MakeSafeName(EngineDefinition(packName).Text(u"SubmitterName"));
    const QString address = sites.GetText(site + u"submitURL"_s);
    return address.isEmpty() ? sites.GetText(packName + u"submitURL"_s) : address;
}

QString GETURLPATTERN(EngineClass &engine, SearchKind kind, bool nextPage)
{
    CountPage(engine, nextPage);

    QStringList items{u"Pattern"_s + QString::number(engine.nCurrPage), u"PatternEtc"_s, u"Pattern"_s};
    if (kind != KeywordSearch)
        items.prepend(kind == URLSearch ? u"PatternForURL"_s : u"PatternForDomain"_s);
    if (engine.Purpose == RunPurpose::DeepSearch)
        items.prepend(u"PatternCritic"_s);
    for (const QString &item : items) {
        const QString pattern = GetEngineValue(engine.PackName(), item);
        if (!pattern.isEmpty())
            return pattern;
    }

    const QString message = GetLocalizedText(
        1327,
        u"The URL pattern for %1 could not be retrieved from the Zevazezu configuration file. "
        "Please contact %2 for an updated file."_s,
        {{u"%1"_s, engine.PackName()}, {u"%2"_s, CCompanyInfo::Company()}});
    modRankora::TellAboutEngine(message, GetLocalizedText(1328, u"Engine URL Not Found"_s));
    return {};
}

QString BUILDURLFORSEARCHENGINE(EngineClass &engine, const SearchTerms &terms, bool nextPage)
{
    if (!engine.ParsePattern && terms.SearchURLs.startsWith(DomainPrefix))
        return DomainSearchAddress(engine, terms, nextPage);
    // What the last page has shown comes first: an engine whose form is read needs no pattern.
    QString address = engine.ReturnedExtractCode;
    if (address.isEmpty())
        address = engine.ParsePattern ? EngineDefinition(engine.PackName()).Text(u"MainPage")
                                      : GETURLPATTERN(engine, KindOf(terms), nextPage);
    else if (!engine.ParsePattern)
        CountPage(engine, nextPage);
    if (address.isEmpty())
        return {};

    const EngineDefinition definition(engine.PackName());
    const bool usesUniqueText = definition.Boolean(u"UseURLUniqueText");
    address.replace("^NumMatches^"_L1, QString::number(terms.NumMatches));
    address.replace("^StartAt^"_L1, QString::number(terms.StartAt));

    const bool urlSearch = IsURLSearch(terms);
    const bool siteOnly = !terms.DomainName.isEmpty() && !HasPageExtension(terms.DomainName);
    if (urlSearch && (!usesUniqueText || siteOnly))
        FillAddress(address, engine, terms, usesUniqueText);
    // An engine without a prefix for addresses searches them as words.
    if ((!terms.SearchKeywords.isEmpty() && terms.SearchKeywordCheck) || urlSearch)
        address.replace(SearchTerm, TermWords(engine, terms, usesUniqueText));
    return ApplyReplacements(address, definition.Text(u"PatternReplace"));
}

} // namespace URLModule
