#pragma once

#include "analysis/CAnalyzerInfo.h"
#include "analysis/CCriticDocuments.h"
#include "analysis/ModAnalyzer.h"

class CDataStore;

/// One analysis, from its settings to its report or its rows of the deep search's export.
class CCriticAnalyzer {
public:
    /// Completes `info`.
    CCriticAnalyzer(AnalysisRun &run, CAnalyzerInfo &info);

    /// As ModAnalyzer::RunPageAnalysis.
    AnalysisOutcome Analyze(const QString &sParseStartMarker = {});
    /// Fills a new document with the areas of this markup, and their totals.
    void MeasurePage(CCriticDocument &document, const QString &page) const;

    struct ProminenceTotals {
        float Frequency = 0;
        float Words = 0;
        float Weight = 0;
        float Prominence = 0;
    };
    /// All occurrences of an area as one text; per page for an average. Zeros without the area.
    static ProminenceTotals GetProminenceTotals(CCriticDocument &document, int areaType);
    static QString GetAreaTypeName(int areaType) { return CriticArea::Name(areaType); }

    AnalysisRun &Run() const { return m_run; }
    CCriticDocuments &Documents() { return m_documents; }
    /// The engines' averages for this kind of phrase.
    CDataStore &Statistics() const;
    bool IsQuotedPhrase() const { return m_phrase.Exact; }
    int GetKeywordWordCount() const { return int(m_phrase.Words.size()); }
    /// From 0; empty behind the last.
    QString GetKeywordWord(int index) const { return m_phrase.Words.value(index); }
    bool IsFullAnalysis() const { return m_info.Page_Summarize != 1; }
    bool EngineSkipsDeepSearch() const;
    bool IsChinaOrJapanEngine() const;

private:
    bool ChooseTopPages(const QString &path);
    bool DownloadMainPage();
    bool AnalyzeMainPage(const QString &startMarker);
    void AnalyzeComparisonPages();
    void AnalyzeTopPages();
    bool AnalyzePage(CCriticComparisonPage &page, int documentType, const QString &label);
    void ShowProgress(const QString &page);
    int AverageLinkPopularity() const;
    QString CreateReport();

    void RejectMainPage(ReasonsEnum reason);

    AnalysisRun &m_run;
    CAnalyzerInfo &m_info;
    const CriticPhrase m_phrase;
    CCriticDocuments m_documents;
    CCriticComparisonPages m_topPages;
    QList<int> m_topPageLinks; ///< of those that could be counted
    int m_pagesBegun = 0;
    AnalysisOutcome m_outcome;
};
