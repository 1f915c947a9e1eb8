#pragma once

#include "reports/RankingReportWriter.h"

#include <QHash>
#include <QStringList>

/// The page that leads to a run's reports, and to those of earlier days.
class CReportsMenuReport : public RankingReportWriter {
public:
    CReportsMenuReport(const ReportMission &mission, const ResultsRun &run);

protected:
    void Prepare() override;
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;
    bool HasLinkClasses() const override { return false; }

private:
    struct Archives {
        QStringList Summaries;
        QHash<QString, QStringList> OfKindAndDay; ///< by what their names begin with
    };

    void WriteReports(const Node &list);
    void WriteArchivedReports(const Node &list);
    void AddArchivedSiblings(const QString &summary, ReportContext &row) const;

    Archives m_archives;
};
