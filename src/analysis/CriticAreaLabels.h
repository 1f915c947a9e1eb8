#pragma once

#include <QString>

class CCriticDocument;
class CCriticDocumentArea;
struct CriticFindings;

/// The first column of the critic's table of areas, as HTML. An area without a name in the
/// table has empty labels.
namespace CriticAreaLabels {
/// Of one occurrence, counted from 1; with 0, of an area that the page lacks.
QString GetAreaRowTitle(const CriticFindings &findings, int documentType, int areaType, int number,
                        float fullMatches, float partialMatches);
QString GetAreaSummaryLabel(const CriticFindings &findings, int documentType, int areaType);
QString GetTopAveragesLabel(const QString &engine, int areaType);
QString GetAreaCountText(const CCriticDocumentArea &area);
QString GetOverallLabel(const CriticFindings &findings, int documentType);
QString GetOverallCountText(const CCriticDocument &document);
} // namespace CriticAreaLabels
