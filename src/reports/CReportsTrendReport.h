#pragma once

#include "reports/RankingReportWriter.h"
#include "results/EngineNames.h"

#include <QDate>
#include <QSet>

#include <vector>

/// Where the user's pages ranked on each day of the mission's history.
class CReportsTrendReport : public RankingReportWriter {
public:
    CReportsTrendReport(const ReportMission &mission, const ResultsRun &run);

protected:
    void Prepare() override { GatherHistory(); }
    std::optional<QString> ReplaceValue(const Node &node) override;
    bool WriteList(const Node &list) override;

private:
    struct Ranking {
        QDate Day;
        int Position = 0;
        int PositionExcludingSponsored = 0;
        int Page = 0;
        int MatchesScanned = 0;
        QString Url;
        QString DetailLink;
        bool IsSponsoredListing = false;
        bool PagesFound = false;
        bool HasFailed = false;
        bool IsPerhapsHidden = false;
    };
    /// In their order, each with its best ranking. Where that is an advertisement, the best other one
    /// follows.
    using Days = std::vector<Ranking>;
    using Keywords = QHash<QString, Days>;

    void GatherHistory();
    void Keep(const CReportsResult &result);
    QString Shared(const QString &text);
    const Days &RowDays() const;

    void WriteEngines(const Node &list);
    void WriteKeywords(const Node &list);
    void WriteMonths(const Node &list);
    void WriteDays(const Node &list);

    QString PositionText(const Ranking &ranking) const;
    static QString PositionExcludingSponsoredText(const Ranking &ranking);
    QString PageText(const Ranking &ranking) const;
    QString UrlText(const Ranking &ranking, const QStringList &dayBefore) const;
    QString DetailLink(const Ranking &ranking) const;

    EngineNames m_engineNames;
    QHash<QString, Keywords> m_engines;
    QSet<QString> m_texts; ///< addresses recur every day
    QSet<QString> m_archivedPages; ///< in small letters
    QString m_errorMessage;
};
