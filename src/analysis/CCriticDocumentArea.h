#pragma once

#include "analysis/CriticArea.h"

#include <list>
#include <vector>

class CCriticDocument;

/// One hit of the phrase, or of one of its words. Positions count from 1.
struct CCriticWordPosition {
    int FirstCharPosition = 0;
    int WordPosition = 0; ///< 0: another hit has taken its word
    int ProminencePoints = 0; ///< the number of words behind it
};
using CCriticWordPositions = std::vector<CCriticWordPosition>;

/// One occurrence of an area: a heading, a link's text. The body text is a single one.
struct CCriticDocumentAreaDetail {
    int StartingPosition = 0; ///< of its first word among the page's
    bool InHead = false;
    bool InBody = false;
    float WordCount = 0;
    float FullMatchCount = 0; ///< in phrases: one word of two counts a half
    float PartialMatchCount = 0;
    int KeywordRepeatCount = 0;
    CCriticWordPositions WordPositions{};
    int PhraseWords = 1;
    int HitsOfPhrase = 1; ///< so many make up the whole of it

    /// The share of the words that belong to the phrase.
    float Weight() const;
    /// From 0 to 1: how near the hits stand to the start.
    float Prominence() const;
};
using CCriticDocumentAreaDetails = std::vector<CCriticDocumentAreaDetail>;

/// All occurrences of one area in a document, and their figures. Frequency, Weight and Prominence
/// of a page's area look at its last occurrence: the whole is in the area's totals.
class CCriticDocumentArea {
public:
    CCriticDocumentArea(const CCriticDocument &parent, int areaType);

    int AreaType() const { return m_type; }
    CCriticDocumentAreaDetails &Details() { return m_details; }
    const CCriticDocumentAreaDetails &Details() const { return m_details; }

    float WordCount() const;
    float FullMatchCount() const;
    float PartialMatchCount() const;
    float Frequency() const;
    float Weight() const;
    float Prominence() const;
    /// Per page in an average document, else the plain figures.
    float AvgWordCount() const;
    float AvgFrequency() const;
    float AvgWeight() const;
    int DetailsWithKeywordsCount() const;
    int DetailsWithPartialKeywordsCount() const;

private:
    float MatchCount(float CCriticDocumentAreaDetail::*count) const;
    void WriteWordLog() const;

    const CCriticDocument &m_parent;
    int m_type;
    CCriticDocumentAreaDetails m_details;
};

/// A document's areas in the order of their ranks. An area stays where it is while others come.
class CCriticDocumentAreas {
public:
    explicit CCriticDocumentAreas(const CCriticDocument &parent);

    /// Makes a missing area.
    CCriticDocumentArea &Item(int areaType);
    bool ItemExists(int areaType) const;
    /// Removes the areas of these bits, and their totals.
    void RemoveItems(int areaTypeBitmap);
    bool HasAreasInDocHead() const;
    bool HasAreasInDocBody() const;

    int Count() const { return int(m_areas.size()); }
    auto begin() const { return m_areas.begin(); }
    auto end() const { return m_areas.end(); }

private:
    const CCriticDocument &m_parent;
    std::list<CCriticDocumentArea> m_areas;
};
