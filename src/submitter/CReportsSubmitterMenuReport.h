#pragma once

#include "submitter/SubmitterReportWriter.h"

/// The results page of a submitter mission with an archive: leads to the last report and the earlier ones.
class CReportsSubmitterMenuReport : public SubmitterReportWriter {
public:
    explicit CReportsSubmitterMenuReport(const SubmitterMission &mission);

protected:
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;

private:
    QStringList m_archived; ///< the newest first
};
