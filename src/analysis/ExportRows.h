#pragma once

#include "analysis/DeepSearchExport.h"

class CCriticAnalyzer;
class CCriticDocument;

/// What one analysed page adds to the export of a deep search.
class ExportRows {
public:
    ExportRows(CCriticAnalyzer &analyzer, const CAnalyzerInfo &info);

    void Write();

private:
    void ExportAllAreas();
    void ExportArea(int areaType);
    void ExportAreaSummary(int areaType);
    void ExportTotals();
    void DoExportForDeepSearch();
    void ExportPageProperties();
    void ExportSearchData(const QString &name, const QString &value, const QString &engine = {});
    void Export(DeepSearchExport::Row row, const QString &engine = {});

    CCriticAnalyzer &m_analyzer;
    const CAnalyzerInfo &m_info;
    CCriticDocument &m_page;
    DeepSearchExport &m_file;
};
