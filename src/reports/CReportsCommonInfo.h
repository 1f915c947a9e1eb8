#pragma once

#include "results/ReportMission.h"

#include <optional>

class CReportsTemplateDOMNode;

/// Answers the keywords and conditions that all reports of a run share.
class CReportsCommonInfo {
public:
    /// Without a mission, only what concerns the program has a value.
    explicit CReportsCommonInfo(const ReportMission *mission = nullptr, const QString &detailReport = {})
        : m_mission(mission)
        , m_detailReport(detailReport)
    {
    }

    /// For reports of other missions: the record has their title, domain, date and company.
    explicit CReportsCommonInfo(const MissionDataType &heading)
        : m_heading(heading)
    {
    }

    /// False for a keyword that is not common to all reports. The value is ready for the page.
    bool ProcessReplaceNode(const CReportsTemplateDOMNode &node, QString &value);

    struct Decision {
        bool Process = false; ///< the section is written
        /// Comments around the section, by which an upload finds it again.
        QString BeginMarker;
        QString EndMarker;
    };
    /// A section that nobody knows is left out.
    Decision ProcessIfNode(const CReportsTemplateDOMNode &node);

    /// Gives the links in the value the node's style class.
    static void SpecifyLinkClass(const CReportsTemplateDOMNode &node, QString &value);

private:
    /// Null without one.
    const MissionDataType *Record() const;
    Decision Decide(const CReportsTemplateDOMNode &node);
    QString CompanyLink() const;
    QString CompanyLogo();
    QString CompanyLogoLink();
    void CopyLogo(const QString &logo, const QString &name);

    const ReportMission *m_mission = nullptr;
    std::optional<MissionDataType> m_heading;
    QString m_detailReport;
    int m_reportLinksLeft = 0;
    bool m_logoCopied = false;
};
