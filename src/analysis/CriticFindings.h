#pragma once

#include "analysis/CAnalyzerInfo.h"
#include "analysis/CCriticAnalyzer.h"
#include "analysis/CCriticDocuments.h"
#include "core/EngineDefinition.h"

class CDataStore;

/// What a finished analysis hands to its report: the advice and the tables read the same.
struct CriticFindings {
    const CAnalyzerInfo &Info;
    const CCriticAnalyzer &Analyzer;
    const CCriticDocuments &Documents;
    CDataStore &Statistics;
    int TopXLinkPopAvg = -1;
    QString ReportFolder{};

    QString Engine() const;
    EngineDefinition Definition() const;
    QString EngineHomePage() const;
    /// A field of the engine's statistics, wherever the store's cursor stands.
    QString Statistic(const QString &field, const QString &defaultText = {}) const;
    /// False when the run ended before it came to the main page.
    bool HasMainPage() const;
};

/// Pieces of the critic's report.
namespace CriticHtml {
/// The address that the knowledge file holds under the key; empty without one.
QString HelpAddress(const QString &key);
/// Without an address, the text alone.
QString HelpLink(const QString &key, const QString &html);
/// A page's address, or else its file, fit to be a link's target. Addresses come from outside:
/// only those of the web lead anywhere.
QString Target(const QString &address, const QString &path = {});
/// A link to it that shows the text, or else where it leads.
QString PageLink(const QString &address, const QString &path, const QString &shown = {});
} // namespace CriticHtml
