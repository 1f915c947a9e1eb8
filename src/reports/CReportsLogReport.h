#pragma once

#include "reports/RankingReportWriter.h"

/// How the last run went.
class CReportsLogReport : public RankingReportWriter {
public:
    CReportsLogReport(const ReportMission &mission, const ResultsRun &run);

    /// A failed search's line as a link to the page that explains such failures.
    static QString CreateRKErrorURL(const QString &line);

protected:
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;
    QString AlternateValue(const Node & /*node*/) override { return {}; }
    bool HasLinkClasses() const override { return false; }

private:
    void WriteLines(const Node &list, QLatin1StringView valueName, const QStringList &lines,
                    As form = As::Text);
    QStringList SearchResults() const;
    QStringList FailedSearches() const;
};
