#pragma once

#include "delivery/windows/DeliveryTab.h"

#include <functional>

/// A submitter mission mails its submission report, and on request the sites' replies.
class SubmitterDeliveryTab : public DeliveryTab {
    Q_OBJECT
public:
    /// The function answers for the mission as the window shows it now, saved or not.
    explicit SubmitterDeliveryTab(std::function<SubmissionReport()> report,
                                  std::function<bool()> mayReachOut);

    /// Emits no signal.
    void Load(const DeliveryOptions &options, bool includeSubmissionResults);
    void Save(DeliveryOptions &options, bool &includeSubmissionResults) const;

private:
    ReportMail ComposeMail() override;
    void PresetUploadMission(frmUploadManager &manager) const override;
    ReportsOfRun Reports() const override;

    std::function<SubmissionReport()> m_report;
    QCheckBox *chkIncludeSubmissionResults;
};
