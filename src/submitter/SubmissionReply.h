#pragma once

#include "submitter/CSubmitterRecords.h"

class EngineClass;

/// The reply that a job has stored, read by its engine's rules: lists of texts, one a line, of
/// which one must be in it.
class SubmissionReply {
public:
    explicit SubmissionReply(const EngineClass &job);

    /// Gives the record its result.
    void ClassifySubmissionReply(CSubmitterRecord &record) const;
    /// By the texts that show success or, without any, by the lack of those that show failure.
    bool ShowsSuccess(const QString &success, const QString &nonSuccess) const;
    /// What its status says when that is a refusal, else `otherwise`.
    QString Refusal(const QString &otherwise = {}) const;

private:
    bool Matches(const QString &patterns) const;

    const EngineClass &m_job;
    QString m_text;
    QString m_upperText;
};
