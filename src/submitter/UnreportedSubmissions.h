#pragma once

#include "submitter/CSubmitterRecords.h"

/// The submissions that no report lists yet, in a file beside the mission's. What is found there
/// at the start is the trace of an interrupted run.
class UnreportedSubmissions {
public:
    UnreportedSubmissions() = default;
    /// Reads the file. A damaged one counts as none; a mission without a file keeps none.
    explicit UnreportedSubmissions(const QString &missionFile);

    const CSubmitterRecords::List &Records() const { return m_records; }
    void Add(const CSubmitterRecord &record) { m_records.append(record); }
    /// Throws RunTimeError when the file cannot be written.
    void Save() const;
    void Clear();

private:
    QString m_path;
    CSubmitterRecords::List m_records;
};
