#pragma once

#include "analysis/CCriticComparisonPages.h"
#include "reports/ReportThemes.h"

class DeepSearchExport;

/// Lets the user choose which of the top pages count.
class TopPagesVerifier {
public:
    virtual ~TopPagesVerifier() = default;
    /// The choice is left in the pages' Analyze; a refusal cancels the run.
    virtual void VerifyPages(CCriticComparisonPages &pages, const QString &keywords) = 0;
};

/// The look of the report.
struct CriticReportSettings {
    QString TemplateTheme = QString::number(ReportThemes::FallBackTheme);

    QString ReportTemplate(int kind) const { return ReportThemes::ReportTemplate(TemplateTheme, kind); }
};

/// What one analysis is asked to do.
struct CAnalyzerInfo {
    QString Page_URLIn; ///< empty for a local file
    QString Page_FilePath_Name; ///< when empty, the run downloads Page_URLIn and names the copy here
    QString Page_DomainName;
    QString Page_OriginalLocation; ///< the page as the user gave it; the run fills it when empty
    CCriticComparisonPages ComparisonPages;
    int TopXXCount = 0;
    QString Page_SearchKeywords;
    QString Page_SearchEngine;
    bool HideComparisonStatistics = false;
    bool HideTopXXStatistics = false;
    QString NoiseWordList; ///< one a line
    int NoiseWordSize = 0; ///< words up to this length are left out too
    int Page_SearchPosition = 0;
    int Page_PartialMatch = 0; ///< the run clears it for an exact phrase
    int Page_CaseSensitive = 0; ///< 1: the case counts
    int Page_Summarize = 0; ///< 1: no row for each occurrence
    bool CompareToEngineStats = false; ///< the run clears it when there are no averages
    bool ExcludeModifiedPages = false;
    bool ScanTopXX = false;
    TopPagesVerifier *Verifier = nullptr; ///< needed with ScanTopXX
    int ActionChoice = 0;
    bool QuoteshavebeenQuestioned = false;
    bool DoLinkPopularity = false;
    QString LinkPopEngine; ///< counts the links when Page_SearchEngine cannot
    bool DontAskCaseSensitive = false;
    int AnalysisAreasExcluded = 0; ///< bits of CriticArea
    CriticReportSettings ReportSettings;
    DeepSearchExport *Export = nullptr; ///< takes the rows of a deep search
};
