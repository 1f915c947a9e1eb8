#pragma once

#include <QList>
#include <QString>

class CEngineConfig;
class CFile;
class EngineClass;

/// The list of an engine's top pages for a keyword, which the page critic reads.
namespace ModAnalyzer {
/// Names made of an engine, an address or a path, and of a keyword.
QString MAKESHORTNAME(const QString &text);
QString STRIPCOMMAS(const QString &text);
QString TopPagesFolder();
QString TopPagesFileName(const QString &engine, const QString &keyword);
/// The list's search failed on a later page: its pages are the first ones, but the engine knows more.
bool IsCutShort(const QString &topPagesFile);

struct TopPage {
    QString Url;
    QString AnalysisUrl; ///< the engine's own copy; empty without one
    int SkippedRecords = 0;
    QString IndexDate;
    QString Title;
};
/// One line of the file; nothing for a page without an address.
void PrintCriticRecord(CFile &file, const TopPage &page);
} // namespace ModAnalyzer

/// Makes that list while a search's records are cut.
class TopPagesWriter {
public:
    TopPagesWriter(EngineClass &job, CEngineConfig &config, const QString &upperCaseContent);

    /// `start` and `end` tell where the record stands in the content, from 1.
    void AddRecord(const QString &record, bool sponsored, int start, int end);
    /// Replaces the list of an earlier run. A search that failed before its first listing leaves that
    /// one as it is.
    void Save(bool searchFailed) const;

private:
    bool IsSkipped(int start, int end) const;
    QString Address(const QString &record) const;
    QString AnalysisAddress(const QString &record) const;
    QString IndexDate(const QString &record) const;
    QString Title(const QString &record) const;

    EngineClass &m_job;
    CEngineConfig &m_config;
    QList<ModAnalyzer::TopPage> m_pages;
    QList<int> m_includePositions;
    QList<int> m_excludePositions;
};
