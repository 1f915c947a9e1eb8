#pragma once

#include "submitter/CSubmitterRecords.h"
#include "submitter/SubmitterReportWriter.h"

class EngineSessions;

/// What came of each page of a submission run.
class CReportsSubmitterReport : public SubmitterReportWriter {
public:
    CReportsSubmitterReport(const SubmitterMission &mission, const CSubmitterRecords &records,
                            const EngineSessions &sessions);

protected:
    void WriteBeginning(const QString &templateChoice) override;
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    std::optional<bool> ListExists(const QString &name) override;
    bool WriteList(const Node &list) override;

private:
    struct List {
        CSubmitterRecords::List Records;
        QString BulletinSuffix{}; ///< empty: the list shows no bulletins
    };

    QString ReplyLink(const CSubmitterRecord &record) const;
    QString Message(const CSubmitterRecord &record) const;

    const EngineSessions &m_sessions;
    const bool m_allSucceeded;
    const QHash<QString, List> m_lists;
};
