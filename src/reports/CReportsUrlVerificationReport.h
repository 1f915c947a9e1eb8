#pragma once

#include "core/CDataStore.h"
#include "reports/RankingReportWriter.h"

/// Which of the user's pages the engines hold, since when, and what to do about the others.
/// Keeps the dates in URLFound.dat, and marks there which pages the submitter should offer.
class CReportsUrlVerificationReport : public RankingReportWriter {
public:
    CReportsUrlVerificationReport(const ReportMission &mission, const ResultsRun &run);

protected:
    void Prepare() override { GatherVerificationData(); }
    std::optional<QString> ReplaceValue(const Node &node) override;
    std::optional<bool> Condition(const Node &node) override;
    bool WriteList(const Node &list) override;

private:
    struct UrlRow {
        QString Url; ///< as a link
        QString SubmissionDate;
        QString TimeToAllow;
        QString FirstDateFound;
        QString LastDateFound;
        QString LastStatus;
        QString Recommendation;
    };
    /// An engine that cannot be asked for addresses says so.
    struct EngineNote {
        QString DomainUrl;
        QString DomainSubmissionDate;
        QString AnyPageSearchNotSupported;
        QString UrlSearchNotSupported;
    };
    using UrlRows = QList<UrlRow>;

    void GatherVerificationData();
    void NoteUnsupportedSearches(const QString &engine);
    UrlRow VerifyUrl(const SearchJob &job);
    bool IsFound(const SearchJob &job) const;
    /// The dates of a page; a page that was found gets today's.
    QString FirstDateFound(const QString &engine, const QString &url, bool isFound);
    QString LastDateFound(const QString &engine, const QString &url, bool isFound);
    double StoredDate(const QString &engine, const QString &url, const QString &suffix = {}) const;
    void StoreFoundValue(const QString &engine, const QString &field, const QString &value);
    void MarkForSubmission(const QString &engine, const QString &url, bool submit);
    QString SubmitAdvice(const QString &engine) const;
    QString FormerName(const QString &engine) const;

    void WriteEngines(const Node &list);
    void WriteUrls(const Node &list);

    QHash<QString, UrlRows> m_engineRows;
    QHash<QString, EngineNote> m_engineNotes;
    CDataStore m_found; ///< URLFound.dat
};
