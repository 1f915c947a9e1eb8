#pragma once

#include "reports/ReportContext.h"

#include <functional>

class CCriticDocument;
struct CriticFindings;

/// Makes the rows of the critic's table of areas: figures of the main page beside those of
/// the pages that it is compared with.
class CriticAreaRows {
public:
    using Writer = std::function<void(ReportContext &row)>;

    /// `rowNumber` is the same for all rows of an area, which so get one shade.
    CriticAreaRows(const CriticFindings &findings, Writer write, int rowNumber = 0);

    /// The area's occurrences page by page, then its summaries.
    void PrintArea(int areaType) const;
    /// The figures of a whole page, or of the average page of that kind.
    void PrintDocumentSummaries(int documentType) const;

private:
    struct Cells {
        QString Frequency;
        QString Words;
        QString Weight;
        QString Prominence;
    };

    void PrintReportArea(CCriticDocument &document, int areaType) const;
    void PrintPageAnalysisSummaryRows(int areaType) const;
    void PrintAreaSummary(CCriticDocument &document, int areaType) const;
    void PrintTopAverages(int areaType) const;
    void PrintRow(const QString &label, const Cells &cells, int startPosition = 0) const;
    QString WeightText(double frequency, double words) const;
    static Cells CellsOf(int areaType, double frequency, double words, const QString &weight,
                         const QString &prominence);

    const CriticFindings &m_findings;
    Writer m_write;
    int m_rowNumber;
};
