#include "analysis/KeywordCounter.h"

#include <algorithm>

using namespace CriticArea;
using Detail = CCriticDocumentAreaDetail;

namespace {
int CountWords(QStringView words)
{
    return words.isEmpty() ? 0 : int(std::ranges::count(words, u' ')) + 1;
}

bool StartsWord(QStringView words, qsizetype at)
{
    return at == 0 || words[at - 1] == u' ';
}

bool EndsWord(QStringView words, qsizetype end)
{
    return end == words.size() || words[end] == u' ';
}

template <class Visit> void ForEachHit(QStringView words, QStringView wanted, Visit visit)
{
    if (wanted.isEmpty())
        return;
    for (qsizetype at = words.indexOf(wanted); at >= 0; at = words.indexOf(wanted, at + 1))
        visit(at, at + wanted.size());
}

/// A word carries one hit. Those that find theirs taken earn nothing, and go last.
void PlaceHits(Detail &detail, QStringView words, bool inAddress)
{
    CCriticWordPositions &hits = detail.WordPositions;
    std::ranges::sort(hits, {}, &CCriticWordPosition::FirstCharPosition);
    qsizetype walked = 0;
    int word = 1;
    int taken = 0;
    for (CCriticWordPosition &hit : hits) {
        for (; walked < hit.FirstCharPosition; ++walked)
            word += words[walked] == u' ';
        if (word == taken)
            continue;
        hit.WordPosition = taken = word;
        hit.ProminencePoints = inAddress ? 1 : int(detail.WordCount) - word;
    }
    std::ranges::stable_partition(hits, [](const CCriticWordPosition &hit) { return hit.WordPosition > 0; });
}
} // namespace

KeywordCounter::KeywordCounter(CCriticDocument &document, const QString &noiseWordList, int noiseWordSize)
    : m_document(document)
    , m_phrase(document.Phrase())
    , m_text(m_phrase, noiseWordList, noiseWordSize)
{
    for (const int area : {Title, MetaKeywords, MetaDescription, Heading, LinkText, Url, Alt, Comment}) {
        document.Areas().Item(area);
        document.Areas().Item(area | Totals);
    }
    document.Areas().Item(BodyText);
    document.Areas().Item(InputHidden | Totals);
}

void KeywordCounter::PARSESTRING(QStringView text, int areaType, AreaText::Source source)
{
    const QStringView words = m_text.Clean(text, source, m_document.NoiseWordCount);
    if (words.isEmpty())
        return;
    if (areaType == BodyText) {
        if (m_document.AccumBodyText.isEmpty())
            AddDetail(BodyText);
    } else {
        if (m_section == Head && m_document.FirstAreaType.isEmpty())
            m_document.FirstAreaType = Name(areaType);
        if (areaType != InputHidden)
            Measure(AddDetail(areaType), words, areaType);
    }
    Collect(words, areaType);
}

void KeywordCounter::Collect(QStringView words, int areaType)
{
    QString &all = m_document.AccumText(areaType);
    if (!all.isEmpty())
        all += QStringView(areaType & (Heading | LinkText | Url | Alt | Comment) ? u"\r\n" : u" ");
    all += words;
    if (!(areaType & (Url | InputHidden)))
        m_wordsSoFar += CountWords(words);
}

void KeywordCounter::Finish()
{
    if (!m_document.AccumBodyText.isEmpty())
        Measure(m_document.Areas().Item(BodyText).Details().back(), m_document.AccumBodyText, BodyText);
    ParseProminenceTotals();
}

void KeywordCounter::ParseProminenceTotals()
{
    for (const int area :
         {MetaKeywords, MetaDescription, Title, LinkText, Url, Alt, Comment, InputHidden, Heading}) {
        const QStringView words =
            m_text.Clean(m_document.AccumText(area), AreaText::Words, m_document.NoiseWordCount);
        if (!words.isEmpty())
            Measure(AddDetail(area | Totals), words, area | Totals);
    }
}

Detail &KeywordCounter::AddDetail(int areaType)
{
    return m_document.Areas().Item(areaType).Details().emplace_back(Detail{
        .StartingPosition = m_wordsSoFar + 1,
        .PhraseWords = int(m_phrase.Words.size()),
        .ExactPhrase = m_phrase.Exact,
    });
}

void KeywordCounter::Measure(Detail &detail, QStringView words, int areaType) const
{
    detail.InHead = m_section == Head;
    detail.InBody = m_section == Body;
    detail.WordCount = areaType == Url ? 0 : float(CountWords(words));
    if (m_phrase.Exact)
        FindPhrase(detail, words);
    else
        FindWords(detail, words, areaType & Url);
    if (detail.WordPositions.empty())
        return;
    PlaceHits(detail, words, areaType == Url);
    if (!(areaType & (Url | Totals)))
        detail.KeywordRepeatCount = LongestRepeat(words);
}

void KeywordCounter::FindPhrase(Detail &detail, QStringView words) const
{
    ForEachHit(words, m_phrase.Text, [&](qsizetype at, qsizetype end) {
        if (StartsWord(words, at) && EndsWord(words, end))
            detail.WordPositions.push_back({int(at) + 1});
    });
    detail.FullMatchCount = float(detail.WordPositions.size());
}

/// In an address the words run together, so a hit counts wherever it stands.
void KeywordCounter::FindWords(Detail &detail, QStringView words, bool inAddress) const
{
    int full = 0;
    for (const QString &word : m_phrase.Words) {
        ForEachHit(words, word, [&](qsizetype at, qsizetype end) {
            bool isFull = inAddress || StartsWord(words, at);
            if (m_phrase.PartialMatch)
                isFull = isFull && (m_phrase.Words.size() == 1 || EndsWord(words, end));
            else
                isFull = isFull && (inAddress || EndsWord(words, end));
            full += isFull;
            if (isFull || m_phrase.PartialMatch)
                detail.WordPositions.push_back({int(at) + 1});
        });
    }
    if (const int hits = int(detail.WordPositions.size())) {
        detail.FullMatchCount = float(full) / float(detail.PhraseWords);
        detail.PartialMatchCount = float(hits - full) / float(detail.PhraseWords);
    }
}

/// Three in a row are two repeats.
int KeywordCounter::LongestRepeat(QStringView words) const
{
    int run = 0;
    int longest = 0;
    ForEachHit(words, m_phrase.Text, [&](qsizetype at, qsizetype end) {
        const bool repeats = StartsWord(words, at) && EndsWord(words, end)
            && words.mid(end + 1).startsWith(m_phrase.Text)
            && EndsWord(words, end + 1 + m_phrase.Text.size());
        run = repeats ? run + 1 : 0;
        longest = std::max(longest, run);
    });
    return longest;
}
