#include "analysis/CriticAreaLabels.h"

#include "analysis/CriticFindings.h"
#include "platform/CommonModule.h"
#include "platform/CommonProcs.h"
#include "reports/ReportContext.h"

using namespace Qt::StringLiterals;
using namespace CriticDocumentType;
using CommonModule::GetLocalizedText;
using CommonProcs::FormatMessage;
using CriticHtml::HelpAddress;

namespace CriticAreaLabels {
namespace {
/// Whose row it is.
enum Owner { MainWithOthers, MainAlone, Compared, Top, OwnerCount };

struct AreaTexts {
    int Type;
    QStringView Label;
    QStringView Noun; ///< for one occurrence
    int RowTitles[OwnerCount][2]; ///< text numbers: plain, numbered
    int Summaries[OwnerCount];
    int TopAverages;
    int Counts; ///< the first of four: several and one, then both with partial matches
};
// clang-format off
constexpr AreaTexts Areas[] = {
    {CriticArea::Title, u"Title", u"Title",
     {{12291, 12292}, {12309, 12310}, {12326, 12327}, {12344, 12345}}, {12246, 12255, 12264, 12273}, 12282, 12367},
    {CriticArea::MetaKeywords, u"Meta Keywords", u"Meta",
     {{12293, 12294}, {12311, 12312}, {12328, 12329}, {12346, 12347}}, {12247, 12256, 12265, 12274}, 12283, 12371},
    {CriticArea::MetaDescription, u"Meta Description", u"Meta",
     {{12295, 12296}, {12313, 12314}, {12330, 12331}, {12348, 12349}}, {12248, 12257, 12266, 12275}, 12284, 12371},
    {CriticArea::Heading, u"Heading", u"Heading Text",
     {{12297, 12298}, {12315, 12316}, {12332, 12333}, {12350, 12351}}, {12249, 12258, 12267, 12276}, 12285, 12375},
    {CriticArea::LinkText, u"Link Text", u"Link",
     {{12299, 12300}, {12317, 12318}, {12334, 12335}, {12352, 12353}}, {12250, 12259, 12268, 12277}, 12286, 12379},
    {CriticArea::Url, u"Hyperlink Url", u"Hyperlink Url",
     {{12301, 12302}, {12162, 12319}, {12336, 12337}, {12354, 12355}}, {12251, 12260, 12269, 12278}, 12287, 12383},
    {CriticArea::Alt, u"Alt", u"Alt",
     {{12303, 12304}, {12320, 12321}, {12338, 12339}, {12356, 12357}}, {12252, 12261, 12270, 12279}, 12288, 12387},
    {CriticArea::Comment, u"Comment", u"Comment",
     {{12305, 12306}, {12322, 12323}, {12340, 12341}, {12358, 12359}}, {12253, 12262, 12271, 12280}, 12289, 12391},
    {CriticArea::BodyText, u"Body Text", u"Body Text",
     {{12307, 12308}, {12324, 12325}, {12342, 12343}, {12360, 12361}}, {12254, 12263, 12272, 12281}, 12290, 12395},
};
// clang-format on

const QString TopPagesAnchor = u"#CompareToList"_s;

/// Null for an area that the table lacks.
const AreaTexts *TextsOf(int areaType)
{
    const AreaTexts *texts = std::ranges::find(Areas, areaType, &AreaTexts::Type);
    return texts == std::end(Areas) ? nullptr : texts;
}

Owner OwnerOf(const CriticFindings &findings, int documentType, bool withEngine)
{
    if (documentType != Main)
        return documentType & TopPage ? Top : Compared;
    const CCriticDocuments &documents = findings.Documents;
    const bool isAlone =
        !withEngine && documents.TopXXDocuments().isEmpty() && documents.ComparisonDocuments().isEmpty();
    return isAlone ? MainAlone : MainWithOthers;
}

/// A label with its two links, the first around the owner and the second around the area. A
/// text without a number is the same in every language.
QString LabelText(Owner owner, int textNumber, const QString &area)
{
    static const QString owners[OwnerCount] = {u"Main Page"_s, {}, u"Compare"_s, u"Top %1 Pg"_s};
    if (owner == MainAlone)
        return u"{BEGINTAG2}"_s + GetLocalizedText(textNumber, area) + u"{ENDTAG2}"_s;
    const QString text =
        u"{BEGINTAG1}"_s + owners[owner] + u"{ENDTAG1} {BEGINTAG2}"_s + area + u"{ENDTAG2}"_s;
    return textNumber > 0 ? GetLocalizedText(textNumber, text) : text;
}

/// On one line, and with the links that have an address.
QString Linked(const QString &text, const QString &first, const QString &second)
{
    const auto opening = [](const QString &address) {
        return address.isEmpty() ? QString() : u"<A HREF=\"%1\">"_s.arg(ReportHtml::Address(address));
    };
    const auto closing = [](const QString &address) { return address.isEmpty() ? QString() : u"</A>"_s; };
    return FormatMessage(text,
                         {{u" "_s, u"&nbsp;"_s},
                          {u"{BEGINTAG1}"_s, opening(first)},
                          {u"{ENDTAG1}"_s, closing(first)},
                          {u"{BEGINTAG2}"_s, opening(second)},
                          {u"{ENDTAG2}"_s, closing(second)}});
}

QString WithNumbers(const QString &text, qsizetype first, int second = 0, int third = 0)
{
    return FormatMessage(text,
                         {{u"%1"_s, QString::number(first)},
                          {u"%2"_s, QString::number(second)},
                          {u"%3"_s, QString::number(third)}});
}

QString MatchSuffix(float fullMatches, float partialMatches)
{
    if (fullMatches > 0)
        return partialMatches > 0 ? GetLocalizedText(12242, u"- Full and Partial Matches"_s)
                                  : GetLocalizedText(12243, u"- Full Match"_s);
    return partialMatches > 0 ? GetLocalizedText(12362, u"- Partial Match Only"_s) : QString();
}
} // namespace

QString GetAreaRowTitle(const CriticFindings &findings, int documentType, int areaType, int number,
                        float fullMatches, float partialMatches)
{
    const AreaTexts *texts = TextsOf(areaType);
    if (!texts)
        return {};
    const Owner owner = OwnerOf(findings, documentType, false);
    QString text = LabelText(owner, texts->RowTitles[owner][number != 0],
                             texts->Label.toString() + (number != 0 ? u" # %2"_s : QString()));
    if (owner != Top) {
        const bool endsInLink = text.endsWith("{ENDTAG1}"_L1) || text.endsWith("{ENDTAG2}"_L1);
        text.insert(endsInLink ? text.lastIndexOf(u'{') : text.size(),
                    MatchSuffix(fullMatches, partialMatches));
    }
    const QString ownerLink = owner == Top
        ? TopPagesAnchor
        : HelpAddress(owner == Compared ? u"ComparePageHelp"_s : u"MainPageHelp"_s);
    const QString areaKey = owner == Compared && areaType == CriticArea::LinkText
        ? u"LinkText Help"_s
        : CriticArea::Name(areaType) + u"Help"_s;
    return Linked(WithNumbers(text, findings.Documents.TopXXDocuments().size(), number), ownerLink,
                  HelpAddress(areaKey));
}

QString GetAreaSummaryLabel(const CriticFindings &findings, int documentType, int areaType)
{
    const AreaTexts *texts = TextsOf(areaType);
    if (!texts)
        return {};
    const Owner owner = OwnerOf(findings, documentType, findings.Info.CompareToEngineStats);
    const QString text = LabelText(
        owner, documentType == (Comparison | Average) ? 0 : texts->Summaries[owner],
        texts->Label.toString() + (documentType & Average ? u" (Average) Summary"_s : u" Summary"_s));
    const QString ownerLink = owner == Top ? TopPagesAnchor
        : owner == Compared                ? u"#ComparisonList"_s
                                           : HelpAddress(u"MainPageHelp"_s);
    return Linked(WithNumbers(text, findings.Documents.TopXXDocuments().size()), ownerLink,
                  HelpAddress(CriticArea::Name(areaType) + u"SummaryHelp"_s));
}

QString GetTopAveragesLabel(const QString &engine, int areaType)
{
    const AreaTexts *texts = TextsOf(areaType);
    if (!texts)
        return {};
    const QString text = GetLocalizedText(
        texts->TopAverages,
        u"{SEARCHENGINE} {BEGINTAG1}Top Averages{ENDTAG1} for {BEGINTAG2}%1:*{ENDTAG2}"_s.arg(texts->Label),
        {{u"{SEARCHENGINE}"_s, ReportHtml::Text(engine)}});
    return Linked(text, HelpAddress(u"TopAveragesHelp"_s),
                  HelpAddress(CriticArea::Name(areaType) + u"Help"_s));
}

QString GetAreaCountText(const CCriticDocumentArea &area)
{
    const AreaTexts *texts = TextsOf(area.AreaType());
    if (!texts)
        return {};
    const auto total = qsizetype(area.Details().size());
    const int partials = area.DetailsWithPartialKeywordsCount();
    const QString noun = texts->Noun.toString();
    const QString text = (total == 1 ? u"(1 Total "_s + noun : u"(%1 Total "_s + noun + u's')
        + (partials > 0 ? u", %2 w/keywords, %3 w/partials)"_s : u", %2 w/keywords)"_s);
    return WithNumbers(GetLocalizedText(texts->Counts + (total == 1) + (partials > 0 ? 2 : 0), text), total,
                       area.DetailsWithKeywordsCount(), partials);
}

QString GetOverallLabel(const CriticFindings &findings, int documentType)
{
    using CriticHtml::HelpLink;
    const CCriticDocuments &documents = findings.Documents;
    const QString overall = HelpLink(u"OverallHelp"_s, GetLocalizedText(12185, u"Overall"_s)) + u"&nbsp;"_s;
    if (documentType == Main)
        return overall + HelpLink(u"MainPageHelp"_s, GetLocalizedText(12186, u"Main Page"_s));
    if (documentType == Comparison)
        return overall
            + HelpLink(u"ComparePageHelp"_s,
                       documents.ComparisonDocuments().size() == 1
                           ? u"Compare Page"_s
                           : GetLocalizedText(12187, u"Compare Pages (Average)"_s));
    const QString text = GetLocalizedText(12188, u"Top %1 Pg (Average)"_s);
    return overall + ReportHtml::Link(TopPagesAnchor, WithNumbers(text, documents.TopXXDocuments().size()));
}

QString GetOverallCountText(const CCriticDocument &document)
{
    const int partials = document.DetailsWithPartialKeywordsCount();
    return WithNumbers(partials > 0
                           ? GetLocalizedText(12364, u"(%1 Total Areas, %2 w/keywords, %3 w/partials)"_s)
                           : GetLocalizedText(12365, u"(%1 Total Areas, %2 w/keywords)"_s),
                       document.DetailsCount(), document.DetailsWithKeywordsCount(), partials);
}
} // namespace CriticAreaLabels
