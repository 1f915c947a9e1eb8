#pragma once

#include <QList>
#include <QString>

/// One page for one engine in a run, and what came of it.
struct CSubmitterRecord {
    enum Result {
        Submitted = 0,
        PageNotFound = 1,
        EmailOnly = 2, ///< the engine takes a page that it knows by e-mail only
        LimitReached = 3,
        NoReply = 4,
        Refused = 5,
        SpecialAction = 6, ///< the engine wants something of the user; Special says what
        LogInError = 7,
        NotRun = 8,
        EngineDisabled = 9,
        TooSoon = 10, ///< the engine's delay between submissions of a domain has not passed
    };

    int Index = 0; ///< its row in the page list, from 1; 0 when taken over from an interrupted run
    QString Url{};
    QString Engine{};
    QString ResultsFile{}; ///< the engine's reply
    Result ResultCode = NotRun;
    int Special = 0;
    double DateSubmitted = 0;
    QString Reason{}; ///< of a failure: plain text, without a full stop

    void SetSubmissionResult(Result code, int special = 0);
    void SetFailure(Result code, const QString &reason, int special = 0);
};

/// The records of a run. Every check that holds a page back gives its record a result; what is
/// still pending after them is submitted.
class CSubmitterRecords {
public:
    using List = QList<CSubmitterRecord>;

    void Add(const CSubmitterRecord &record) { m_records.append(record); }
    /// That of a row; there must be one.
    CSubmitterRecord &OfRow(int index);
    /// Those without a result, of one engine or all. The pointers hold until the next Add.
    QList<CSubmitterRecord *> Pending(const QString &engine = {});
    QStringList PendingEngines() const;

    List With(std::initializer_list<CSubmitterRecord::Result> codes) const;
    List NotFoundPages() const; ///< one for each address
    List DisabledEngines() const; ///< one for each engine
    bool AllSubmissionsSucceeded() const;
    /// "N of M submissions failed." and why; empty when none did. Pages that were held back for
    /// another day count as neither.
    QString FailuresText() const;
    /// The first page that the engine's limit holds back becomes pending again.
    void ReleaseOne(const QString &engine);

private:
    List m_records;
};
