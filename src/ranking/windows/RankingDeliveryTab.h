#pragma once

#include "delivery/windows/DeliveryTab.h"

#include <functional>
#include <optional>

/// A ranking mission mails copies of its Engine Summary and Keyword Summary.
class RankingDeliveryTab : public DeliveryTab {
    Q_OBJECT
public:
    /// The function gives the mission as the window shows it now, saved or not. Its number, name,
    /// domain, results folder, logo, theme and choice of reports are read.
    explicit RankingDeliveryTab(std::function<MissionDataType()> shownMission,
                                std::function<bool()> mayReachOut);

    /// The upload and e-mail fields, the SMTP settings among them. Loading emits no signal.
    void Load(const MissionDataType &mission);
    void Save(MissionDataType &mission) const;

    /// Warns of a custom Engine Summary template that needs local files, which no mail can show.
    /// False when the user wants to edit it first.
    bool ValidateEmailTemplate();
    /// Copies the reports for the SendEmail that follows, before an upload can move them away.
    void PrepareConciseEmailReports();

    /// The reports' own "Visibility Statistics" box has changed: without it none can be mailed.
    void SetVisibilityStatistics(bool reported);

signals:
    /// A choice on this page ticks or clears the reports' "Visibility Statistics" box.
    void VisibilityStatisticsRequested(bool reported);

private:
    ReportMail ComposeMail() override;
    void PresetUploadMission(frmUploadManager &manager) const override;
    ReportsOfRun Reports() const override;
    void EmailSwitched(bool on) override;

    void chkEmailConcise_Click(bool on);
    void chkEmailVisStats_Click(bool on);
    void chkRemoveNonRankingKeywords_Click(bool on);
    void EnableReportBoxes();
    MissionDataType ShownMission() const;

    std::function<MissionDataType()> m_shownMission;
    std::optional<ReportMail> m_prepared;
    bool m_bHideVisPercent = false;

    QCheckBox *chkEmailConcise;
    QCheckBox *chkRemoveNonRankingKeywords;
    QCheckBox *chkEmailVisStats;
};
