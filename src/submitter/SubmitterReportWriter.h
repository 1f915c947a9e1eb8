#pragma once

#include "reports/ReportWriter.h"
#include "submitter/SubmitResultFiles.h"

struct SubmitterMission;

/// What the submitter's two reports share: title, domain, company and theme of their mission.
class SubmitterReportWriter : public ReportWriter {
protected:
    SubmitterReportWriter(const SubmitterMission &mission, int templateKind, const QString &reportName);

    void WriteBeginning(const QString &templateChoice) override;

    const SubmitterMission &m_mission;
    const SubmitResultFiles m_files;
};
