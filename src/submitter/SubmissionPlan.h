#pragma once

#include "submitter/CSubmitterRecords.h"
#include "submitter/UrlFindings.h"

#include <QSet>

#include <optional>

class SubmitterRunHost;
struct SubmitterMission;

/// Turns the ticked rows into a run's records. Rows that are not worth sending lose their tick:
/// further pages for an engine that takes home pages only and, if the user agrees, pages that
/// were submitted today or rank well.
class SubmissionPlan {
public:
    explicit SubmissionPlan(SubmitterRunHost &host);

    /// Nothing when the user cancels.
    std::optional<CSubmitterRecords> CREATESUBMITLISTS();

    /// Where the address has its home page: the mission's domain, or another host. Both have their
    /// scheme; the answer ends with "/".
    static QString HomePageOf(const QString &url, const QString &domain);

private:
    enum class Choice { Keep, Drop, Cancel };
    /// A question that comes up row after row, until it is answered for all.
    struct Question {
        QString Title;
        QString RemoveAll;
        QString KeepAll;
        std::optional<Choice> ForAll{};

        Choice Ask(const QString &text);
    };

    /// False when the engine has that home page already.
    bool TurnIntoHomePage(CSubmitterRecord &record);
    Choice Decide(const CSubmitterRecord &record);
    bool IsRanking(const CSubmitterRecord &record);
    void TellOfUnselectedPages() const;

    SubmitterRunHost &m_host;
    const SubmitterMission &m_mission;
    Question m_duplicates;
    Question m_ranking;
    std::optional<UrlFindings> m_findings; ///< read when first needed
    QSet<std::pair<QString, QString>> m_homePages; ///< with their engines
    QStringList m_enginesWithDroppedPages;
};
