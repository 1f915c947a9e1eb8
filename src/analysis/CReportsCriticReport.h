#pragma once

#include "analysis/AdviceEngine.h"
#include "analysis/CriticFindings.h"
#include "reports/ReportWriter.h"

class CFile;

/// The report of one page analysis: the advice, and the figures that it rests on. Set FileName
/// and what the run found out, then call Create.
class CReportsCriticReport : public ReportWriter {
public:
    CReportsCriticReport(CCriticAnalyzer &parent, const CAnalyzerInfo &info);
    ~CReportsCriticReport() override;

    CCriticComparisonPages TopXPages;
    int TopXLinkPopAvg = -1; ///< below 1: not measured
    QString MainPageProblem; ///< empty when it was analysed

protected:
    void Prepare() override;
    void WriteBeginning(const QString &templateChoice) override;
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;

private:
    QString ErrorMessage() const;
    QString SkippedRecordsMessage() const;

    void PrintSuggestions(AdviceEngine::Section section, const Node &list);
    void PrintAreas(const QList<const CCriticDocumentArea *> &areas, const Node &list);
    void PrintOverallFigures(const Node &list);
    void PrintPageProperties(const Node &list);
    void PrintTopXPagesList(const Node &list);
    void PrintComparisonPagesList(const Node &list);
    /// Collects all advice while the program runs with CHKCRITIC; null otherwise.
    CFile *GetCriticCheckFile();

    CriticFindings m_findings;
    std::optional<AdviceEngine> m_advice; ///< none without a main page
    std::unique_ptr<CFile> m_criticCheckFile;
    int m_rowNumber = 0;
};
