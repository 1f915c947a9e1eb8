#include "critic/TopPagesList.h"

#include "critic/CriticMission.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "platform/Questions.h"
#include "results/TopPages.h"

#include <QFileInfo>
#include <QRegularExpression>

using namespace Qt::StringLiterals;
using CommonModule::GetLocalizedText;

namespace {
constexpr int LeastMatches = 50;

using Choice = std::pair<QString, TopPagesList::Decision>;

/// A box that is closed counts as its last button.
TopPagesList::Decision Choose(const QString &text, const QString &title, const QList<Choice> &choices)
{
    Questions::Box box{.Text = text, .Title = title, .Picture = Questions::Icon::Question, .Buttons = {}};
    for (const Choice &choice : choices)
        box.Buttons += choice.first;
    return choices.value(Questions::Ask(box) - 1, choices.last()).second;
}

QString SearchCaption()
{
    return GetLocalizedText(8743, u"&Run Zevazezu Mission"_s);
}

QString SearchTitle()
{
    return GetLocalizedText(8801, u"Zevazezu Mission Required"_s);
}
} // namespace

TopPagesList::TopPagesList(const CriticMission &mission)
    : m_engine(mission.SearchEngine)
    , m_keyword(mission.SelectedKeyword)
    , m_wanted(mission.TopPagesWanted())
    , m_path(CommonProcs::NormalizePath(ModAnalyzer::TopPagesFileName(m_engine, m_keyword)))
{
}

int TopPagesList::MatchesToScan() const
{
    return qMax(m_wanted, LeastMatches);
}

void TopPagesList::RemoveIfEmpty() const
{
    if (CountPages() == 0)
        CommonModule::RemoveFile(m_path, true);
}

TopPagesList::Decision TopPagesList::ValidateTopXXPages(bool justSearched) const
{
    if (m_wanted <= 0)
        return {Decision::Analyse, m_wanted};
    if (!justSearched && !CommonProcs::FileExists(m_path))
        return AskAboutMissingList();
    const int count = CountPages();
    if (count == 0) {
        RemoveIfEmpty();
        return AskAboutEmptyList();
    }
    const Decision decision =
        count < m_wanted ? AskAboutShortList(count) : Decision{Decision::Analyse, m_wanted};
    return decision.Next == Decision::Analyse && decision.Pages > 0 ? AskAboutAge(decision.Pages) : decision;
}

int TopPagesList::CountPages() const
{
    static const QRegularExpression pageMark(uR"(https?:|\.(com|net|org|edu))"_s,
                                             QRegularExpression::CaseInsensitiveOption);
    QFile file(m_path);
    if (!file.open(QIODevice::ReadOnly))
        return 0;
    return int(QString::fromLatin1(file.readAll()).split(u'\n').filter(pageMark).size());
}

TopPagesList::Decision TopPagesList::AskAboutMissingList() const
{
    return Choose(GetLocalizedText(8830,
                                   u"To analyze the top %1 pages for this keyword and domain, a special "
                                   "Zevazezu mission must be run to collect the URLs for analysis."_s,
                                   {{u"%1"_s, QString::number(m_wanted)}}),
                  SearchTitle(),
                  {{SearchCaption(), {Decision::Search, m_wanted}},
                   {SkipCaption(), {Decision::Analyse, 0}},
                   {GetLocalizedText(8795, u"&Abort Zara Veveda Mission"_s), {Decision::Adjust, m_wanted}}});
}

TopPagesList::Decision TopPagesList::AskAboutEmptyList() const
{
    const QString text = GetLocalizedText(
        8796,
        u"After scanning the top %1 matches, no pages were found on %2 for '%3' that appear to be indexed "
        "based on the CONTENT of the page.  Depending on the engine, some pages are ranked based on 'off "
        "page' criteria like directory submissions or paid listings.  Try optimizing for another "
        "keyword, see the Zara Veveda report for advice on other ways to get your site included at the "
        "top of the search results, or increase the number of matches to greater than %1 to search "
        "deeper into the listings."_s,
        {{u"%1"_s, QString::number(MatchesToScan())}, {u"%2"_s, m_engine}, {u"%3"_s, m_keyword}});
    return Choose(
        text, GetLocalizedText(8797, u"No matching pages found"_s),
        {{SkipCaption(), {Decision::Analyse, 0}},
         {GetLocalizedText(8798, u"&Return to Critic to Make Adjustments"_s), {Decision::Adjust, m_wanted}}});
}

TopPagesList::Decision TopPagesList::AskAboutShortList(int count) const
{
    const QString listed = QString::number(count);
    QString text = GetLocalizedText(
        8799,
        u"Only the top %1 matches were downloaded when you last ran a Zevazezu mission for this keyword and "
        "domain. However, you have requested %2 page matches now, so the Zevazezu must be re-run to scan "
        "for those additional pages."_s,
        {{u"%1"_s, listed}, {u"%2"_s, QString::number(m_wanted)}});
    if (ModAnalyzer::IsCutShort(m_path))
        text += u"\r\n\r\nThat search failed before its end."_s;
    return Choose(
        text, SearchTitle(),
        {{SearchCaption(), {Decision::Search, m_wanted}},
         {SkipCaption(), {Decision::Analyse, 0}},
         {GetLocalizedText(8775, u"Run the Analysis with %1 &Pages"_s, {{u"%1"_s, listed}}),
          {Decision::Analyse, count}},
         {GetLocalizedText(8776, u"Return to &Critic to Make Adjustments"_s), {Decision::Adjust, m_wanted}}});
}

TopPagesList::Decision TopPagesList::AskAboutAge(int pages) const
{
    const QDate written = QFileInfo(m_path).lastModified().date();
    if (written == QDate::currentDate())
        return {Decision::Analyse, pages};
    const QString text = GetLocalizedText(
        8740,
        u"URLs for the Top Pages were last gathered on %1.\r\nTo obtain a more up to date list, you must "
        "run the Zevazezu mission again. Would you like to use this list anyway, or run the Zevazezu "
        "Mission again?"_s,
        {{u"%1"_s, Dates::Format(Dates::FromDate(written), u"Long Date"_s)}});
    return Choose(text, GetLocalizedText(8741, u"Outdated URL List"_s),
                  {{GetLocalizedText(8742, u"&Use List"_s), {Decision::Analyse, pages}},
                   {SearchCaption(), {Decision::Search, pages}},
                   {GetLocalizedText(8744, u"&Cancel Run"_s), {Decision::Cancel, pages}}});
}

QString TopPagesList::SkipCaption() const
{
    return GetLocalizedText(8794, u"&Skip the Top %1 Analysis"_s, {{u"%1"_s, QString::number(m_wanted)}});
}
