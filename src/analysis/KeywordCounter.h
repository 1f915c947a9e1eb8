#pragma once

#include "analysis/AreaText.h"
#include "analysis/CCriticDocument.h"

/// Measures the phrase in the texts of one page, in the order in which they stand there.
class KeywordCounter {
public:
    enum Section { Outside, Head, Body };

    KeywordCounter(CCriticDocument &document, const QString &noiseWordList, int noiseWordSize);

    void Enter(Section section) { m_section = section; }
    /// One occurrence of an area. Body text and hidden values are only collected.
    void PARSESTRING(QStringView text, int areaType, AreaText::Source source);
    void BeginHeading() { m_inHeading = true; }
    /// With all that stands in it, links included, which enters no figure.
    void EndHeading(QStringView markup);
    /// After the last text: measures the body text, and every other area as a whole.
    void Finish();

private:
    void Collect(QStringView words, int areaType);
    void ParseProminenceTotals();
    CCriticDocumentAreaDetail &AddDetail(int areaType);
    void Measure(CCriticDocumentAreaDetail &detail, QStringView words, int areaType) const;
    void FindPhrase(CCriticDocumentAreaDetail &detail, QStringView words) const;
    void FindWords(CCriticDocumentAreaDetail &detail, QStringView words, bool inAddress) const;
    int LongestRepeat(QStringView words) const;

    CCriticDocument &m_document;
    const CriticPhrase &m_phrase;
    AreaText m_text;
    Section m_section = Outside;
    bool m_inHeading = false;
    int m_wordsSoFar = 0;
};
