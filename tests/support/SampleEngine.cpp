/*
 * Answers search requests with pages computed from a fixed table of sites. Answer takes the query
 * apart, Search scores and orders the sites, and ResultList cuts out one page of ten and writes it
 * as HTML. Nothing random is involved: variation comes from a digest of the host, the search and
 * the day, so Ranking can tell a test in advance what Answer will list. AddDefinition describes
 * the same markup to the program, and the two have to change together.
 */
#include "support/SampleEngine.h"

#include "platform/CommonProcs.h"
#include "platform/KeyedDataFile.h"

#include <QCryptographicHash>
#include <QUrl>
#include <QUrlQuery>

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

// ResultList cuts its pages by this number and AddDefinition announces it, so both sides agree on
// where the next page starts.
constexpr int RecordsPerPage = 10;

// Topics are single words parted by one space, the most important first, because Score gives less
// for later places.
struct Site {
    const char *Host;
    const char *Name;
    const char *Topics;
};

// The order matters: sites with equal scores keep it in the results. Domain and CompetitorDomains
// name hosts from this table, and a changed host also changes the digests behind its scores and
// addresses.
constexpr Site Sites[] = {
    {"www.leafandcup.example", "Leaf & Cup", "tea green black cups gift"},
    {"www.teapotlane.example", "Teapot Lane", "tea teapot cups shop"},
    {"www.morningbrew.example", "Morning Brew", "coffee tea beans shop"},
    {"www.jasminehouse.example", "Jasmine House", "tea green jasmine shop"},
    {"www.thekettle.example", "The Kettle", "tea kettle teapot"},
    {"blog.slowsteep.example", "Slow Steep", "tea green white brewing"},
    {"www.northernleaf.example", "Northern Leaf", "tea black shop"},
    {"www.cakeandcrumb.example", "Cake & Crumb", "cake tea recipes"},
    {"www.beanyard.example", "Bean Yard", "coffee beans espresso"},
    {"www.mountaintea.example", "Mountain Tea Growers", "tea green oolong farm"},
    {"www.herbgarden.example", "The Herb Garden", "herbs tea garden"},
    {"www.fivecups.example", "Five Cups", "tea coffee cups"},
    {"www.oolongroad.example", "Oolong Road", "tea oolong brewing shop"},
    {"www.giftbasket.example", "Gift Basket", "gift tea coffee shop"},
    {"wiki.drinks.example", "Drinks Encyclopaedia", "tea coffee green black history"},
    {"www.porcelainworks.example", "Porcelain Works", "cups teapot porcelain"},
    {"www.dailyteanews.example", "Daily Tea News", "tea green news"},
    {"www.sconesandjam.example", "Scones and Jam", "cake recipes tea"},
    {"www.rooibosdirect.example", "Rooibos Direct", "tea rooibos herbs shop"},
    {"www.espressolab.example", "Espresso Lab", "coffee espresso brewing"},
    {"www.matchamorning.example", "Matcha Morning", "tea green matcha"},
    {"www.harbourtea.example", "Harbour Tea Traders", "tea black shop gift"},
    {"www.quietcorner.example", "Quiet Corner Tea Room", "tea cake room"},
    {"www.healthyhabits.example", "Healthy Habits", "tea green herbs health"},
    {"www.steamandstir.example", "Steam & Stir", "coffee tea recipes"},
    {"www.whitepeony.example", "White Peony", "tea white shop"},
    {"www.teatasters.example", "Society of Tea Tasters", "tea green black oolong history"},
    {"www.villagebakery.example", "Village Bakery", "cake bread"},
    {"www.infuserworld.example", "Infuser World", "teapot brewing tea kettle"},
    {"www.samovar.example", "Samovar Museum", "tea history kettle"},
    {"www.chaicart.example", "Chai Cart", "tea black recipes"},
    {"www.roastery21.example", "Roastery 21", "coffee beans shop gift"},
    {"www.gardenpath.example", "Garden Path", "garden herbs"},
    {"www.afternoonat4.example", "Afternoon at Four", "tea cake cups room"},
    {"www.pureleaves.example", "Pure Leaves", "tea green white shop"},
    {"www.brewguide.example", "The Brew Guide", "tea coffee brewing green"},
    {"forum.teatalk.example", "Tea Talk", "tea green teapot brewing"},
    {"www.spiceroute.example", "Spice Route", "herbs tea recipes shop"},
    {"www.cupboard.example", "The Cupboard", "cups porcelain gift"},
    {"www.riverside-tea.example", "Riverside Tea House", "tea green room cake"},
};

/// A number from 0 up to the limit that only depends on the text.
int Chance(const QString &text, int limit)
{
    // The first two bytes make a number up to 65535, and the remainder fits it to the limit: bytes
    // 1 and 2 give 258, which is 18 for a limit of 60. The digest has no seed, so each run of the
    // tests gets the same numbers.
    const QByteArray digest = QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5);
    return int((quint8(digest[0]) * 256u + quint8(digest[1])) % unsigned(limit));
}

/// How well a site fits the search today; 0 when it does not.
int Score(const Site &site, const QStringList &words, int day)
{
    const QStringList topics = QString::fromLatin1(site.Topics).split(u' ');
    int score = 0;
    for (const QString &word : words) {
        const qsizetype place = topics.indexOf(word);
        // The first topic is worth 100 and each later one 10 less. For "green tea", a site with
        // the topics "tea green room cake" gets 90 + 100 = 190.
        if (place >= 0)
            score += 100 - 10 * int(place);
    }
    // Leaves before the chance points are added, which would otherwise let sites without a
    // matching topic into the results.
    if (score == 0)
        return 0;
    const QString search = QString::fromLatin1(site.Host) + words.join(u' ');
    // Up to 59 points are fixed for a site and search, and up to 11 change with the day. Sites
    // that are more than 11 points apart without the daily part therefore never swap places.
    return score + Chance(search, 60) + Chance(search + QString::number(day), 12);
}

QString PageAddress(const Site &site, const QString &word)
{
    const QString host = "https://"_L1 + QLatin1StringView(site.Host);
    // About one address in five has a query with an ampersand, which gives the reader of the
    // results an escaped address to cope with. The choice rests on host and word alone, so a page
    // has the same address in each kind of search.
    return Chance(host + word, 5) == 0 ? host + "/shop?item="_L1 + word + "&ref=search"_L1
                                       : host + u'/' + word + ".html"_L1;
}

struct Hit {
    int Score = 0;
    // Points into the constant table, so hits can be copied and kept freely.
    const Site *Where = nullptr;
    QString Address;
    QString Title;
};

QString Capitalized(const QString &text)
{
    return text.left(1).toUpper() + text.mid(1);
}

QList<Hit> PagesOf(const QString &host)
{
    QList<Hit> hits;
    for (const Site &site : Sites) {
        if (!QString::fromLatin1(site.Host).endsWith(host, Qt::CaseInsensitive))
            continue;
        for (const QString &topic : QString::fromLatin1(site.Topics).split(u' '))
            hits.append({0, &site, PageAddress(site, topic),
                         Capitalized(topic) + " - "_L1 + QString::fromUtf8(site.Name)});
    }
    return hits;
}

QList<Hit> Search(const QString &search, int day)
{
    // Case, quotes and extra spaces make no difference to the search itself.
    const QString text = search.toLower().remove(u'"').simplified();
    if (text.startsWith("site:"_L1))
        return PagesOf(text.mid(5));
    if (text.startsWith("url:"_L1)) {
        const QString address = text.mid(4).remove("https://"_L1).remove("http://"_L1);
        QList<Hit> hits = PagesOf(address.section(u'/', 0, 0));
        // The address must be that of a page: a host alone passes PagesOf, but no page address
        // ends with it, so the result is empty.
        hits.removeIf([&](const Hit &hit) { return !hit.Address.endsWith(address); });
        return hits;
    }

    // An empty search becomes one empty word, which matches no topic, and so finds nothing.
    const QStringList words = text.split(u' ');
    QList<Hit> hits;
    for (const Site &site : Sites) {
        // The address uses the first word and the title the whole search: "green tea" leads to a
        // page for "green" with the title "Green tea - Leaf & Cup".
        if (const int score = Score(site, words, day); score > 0)
            hits.append({score, &site, PageAddress(site, words.first()),
                         Capitalized(text) + " - "_L1 + QString::fromUtf8(site.Name)});
    }
    // A stable sort keeps ties in table order, so repeated calls return the same list.
    std::stable_sort(hits.begin(), hits.end(), [](const Hit &a, const Hit &b) { return a.Score > b.Score; });
    return hits;
}

QString Record(const QString &kind, const Hit &hit, const QString &text)
{
    // Names such as "Leaf & Cup" and addresses with a query need the escaping. One call of arg
    // fills all places, so a percent sign within a value is not taken for a place.
    return u"<li class=\"%1\"><a href=\"%2\">%3</a><br>%4</li>\n"_s.arg(
        kind, hit.Address.toHtmlEscaped(), hit.Title.toHtmlEscaped(), text.toHtmlEscaped());
}

QString ResultList(const QString &search, int start, int day)
{
    const QList<Hit> hits = Search(search, day);
    if (hits.isEmpty())
        return u"<p class=\"none\">Nothing was found.</p>\n"_s;

    QString page = u"<ol id=\"hits\">\n"_s;
    // The advertisement appears on the first page only, and only when there are further pages. It
    // is drawn from the hits by search and day, so its site is listed a second time as a normal
    // result, and it does not count towards the ten.
    if (start == 0 && hits.size() > RecordsPerPage) {
        const Hit &advertiser = hits.at(Chance(search + QString::number(day), int(hits.size())));
        page += Record(u"ad"_s, advertiser, u"Advertisement. Order today."_s);
    }
    for (const Hit &hit : hits.mid(start, RecordsPerPage)) {
        const QString topics = QString::fromLatin1(hit.Where->Topics).replace(u' ', ", "_L1);
        page +=
            Record(u"hit"_s, hit, QString::fromUtf8(hit.Where->Name) + " writes about "_L1 + topics + u'.');
    }
    page += "</ol>\n"_L1;
    // With 25 hits, the page from 10 shows the 11th to the 20th and links to 20; the page from 20
    // has no link, as 30 is past the end.
    if (start + RecordsPerPage < hits.size())
        page += u"<a rel=\"next\" href=\"/search?q=%1&amp;hl=en&amp;start=%2\">Next page</a>\n"_s.arg(
            QString::fromLatin1(QUrl::toPercentEncoding(search)), QString::number(start + RecordsPerPage));
    return page;
}

QByteArray Page(const QString &title, const QString &body)
{
    return u"<html><head><meta charset=\"utf-8\"><title>%1</title></head><body>\n%2</body></html>\n"_s
        .arg(title.toHtmlEscaped(), body)
        .toUtf8();
}

} // namespace

QByteArray SampleEngine::Answer(const QByteArray &target) const
{
    // QUrlQuery leaves a plus sign as it is, so it is turned into a space first: "green+tea" is
    // searched as "green tea". A plus that is meant literally arrives as %2B and is not affected.
    const QUrl url(QString::fromLatin1(target).replace(u'+', "%20"_L1));
    if (url.path() != "/search"_L1)
        return Page(u"Test Engine"_s,
                    u"<form action=\"/search\" method=\"get\"><input type=\"text\" name=\"q\">"
                    "<input type=\"hidden\" name=\"hl\" value=\"en\">"
                    "<input type=\"submit\" value=\"Search\"></form>\n"_s);
    const QUrlQuery query(url);
    const QString search = query.queryItemValue(u"q"_s, QUrl::FullyDecoded);
    // Busy affects searches only; the form above is served all the same. A missing start counts as
    // 0, the first page.
    return Page(search + " - Test Engine"_L1,
                Busy ? u"<p class=\"busy\">Too many searches at the moment.</p>\n"_s
                     : ResultList(search, query.queryItemValue(u"start"_s).toInt(), Day));
}

QStringList SampleEngine::Ranking(const QString &search, int day)
{
    QStringList hosts;
    // All hits are listed without paging or advertisement. A "site:" search repeats the host for
    // each page.
    for (const Hit &hit : Search(search, day))
        hosts.append(QString::fromLatin1(hit.Where->Host));
    return hosts;
}

void SampleEngine::AddDefinition(KeyedDataFile &definitions, const QString &address, const QString &name)
{
    // The pattern below appends "search" directly, so the address needs its closing slash.
    const QString root = address.endsWith(u'/') ? address : address + u'/';
    const std::pair<QString, QString> items[] = {
        {u"Type"_s, u"1"_s},
        {u"Region"_s, u"Global"_s},
        {u"ImportanceTier"_s, u"2"_s},
        {u"MainPage"_s, root},
        {u"PageforPrepend"_s, root},
        {u"ParsePatternOnce"_s, u"1"_s},
        {u"CodePage"_s, u"65001"_s},
        {u"Pattern"_s, root + "search?q=^SearchTerm^"_L1},
        {u"TermSeparator"_s, u"+"_s},
        {u"DomainSearchPrefix"_s, u"site%3A"_s},
        {u"URLPrefix"_s, u"url%3A"_s},
        {u"NoURLQuotes"_s, u"-1"_s},
        {u"RecordsReturned"_s, QString::number(RecordsPerPage)},
        {u"NextPageString"_s, u"rel=\"next\""_s},
        {u"NextPageExtractCode"_s, u"rel=\"next\""_s},
        {u"PatternReplace"_s, u"&amp;{@Replace}&"_s},
        {u"ServersBusy"_s, u"<p class=\"busy\">"_s},
        {u"NoMatchesFound"_s, u"<p class=\"none\">"_s},
        {u"StopNotFoundAtFirstPage"_s, u"1"_s},
        {u"OutputBeginString"_s, u"<ol id=\"hits\">"_s},
        {u"OutputEndString"_s, u"</ol>"_s},
        {u"SponsoredListing"_s, u"<li class=\"ad\">"_s},
        {u"SponsoredRecordBegin"_s, u"<li class=\"ad\">"_s},
        {u"SponsoredRecordStripBlock"_s, u"{DontIncludeRegular}"_s},
        {u"RecordBegin"_s, u"<li class=\"hit\">"_s},
        {u"RecordEnd"_s, u"</li>"_s},
        {u"URLStartString"_s, u"https://"_s},
        {u"LinkCGIDecode"_s, u"0"_s},
        {u"TitleStart"_s, u"\">"_s},
        {u"TitleEnd"_s, u"</a>"_s},
    };
    for (const auto &[item, value] : items)
        definitions.SetValue(CommonProcs::MakeSafeName(name) + item, value);

    const QString list = u"EngineList@Opal300"_s;
    QStringList engines = definitions.GetText(list).split(u',', Qt::SkipEmptyParts);
    // A repeated call overwrites the items but does not list the name twice.
    if (!engines.contains(name))
        engines.append(name);
    definitions.SetValue(list, engines.join(u','));
}

QString SampleEngine::Domain()
{
    return u"www.riverside-tea.example"_s;
}

QStringList SampleEngine::CompetitorDomains()
{
    return {u"www.quietcorner.example"_s, u"www.leafandcup.example"_s};
}

QStringList SampleEngine::Keywords()
{
    // Each of these matches topics of the site in Domain. "tea" fills several pages, while "cake"
    // finds six sites and so has neither a next page nor an advertisement.
    return {u"tea"_s, u"green tea"_s, u"tea room"_s, u"cake"_s};
}
