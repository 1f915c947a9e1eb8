#pragma once

#include "engines/EngineClass.h"

#include <QAbstractListModel>
#include <QHash>
#include <QStringList>

#include <memory>

/// A list of lines about searches, each with the search's ID. Windows show it; the run's
/// counters rely on it.
class SearchLines : public QAbstractListModel {
    Q_OBJECT
public:
    int Count() const { return int(m_lines.size()); }
    QString Text(int row) const { return m_lines.at(row).Text; }
    qint32 SearchId(int row) const { return m_lines.at(row).Id; }
    int RowOf(qint32 searchId) const; ///< -1 without a line
    QStringList Texts() const;

    void Set(qint32 searchId, const QString &text); ///< a new line at the end when there is none
    void Add(const QString &text) { Append({m_lastNumber + 1, 0, text}); } ///< of an earlier run's search
    void Remove(qint32 searchId);
    void Clear();

    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;

signals:
    void Changed(int row); ///< its text was written; a window scrolls there

private:
    struct Line {
        qint64 Number = 0; ///< rises from line to line, so that a row is found by halving
        qint32 Id = 0;
        QString Text;
    };

    void Append(const Line &line);

    QList<Line> m_lines;
    QHash<qint32, qint64> m_numbers; ///< by search
    qint64 m_lastNumber = 0;
};

/// Runs many searches at once and never annoys an engine: delays, page limits, retries,
/// cookies, proxies. It has no window; a mission's run owns one.
class Download : public QObject {
    Q_OBJECT
public:
    explicit Download(QObject *parent = nullptr);
    ~Download() override;

    enum RunState { Idle = 0, Running = 1, Paused = 2 };
    enum SearchKind { PageVerification = 0, LogInPass = 1, SubmissionPass = 2, RankingSearches = 3 };
    enum Stage { NoStage = 0, SearchPages = 1, Searches = 2 };

    // Set before Run
    int MaxSimulDownloads = 5;
    int RetryCount = 3;
    int RetryWait = 15; ///< seconds
    int EngineTimeout = 35; ///< seconds
    int MinFileLength = 10;
    QString TrimAfterHTML;
    int SearchType = PageVerification;
    int ParsingStage = NoStage;
    QString m_sGoogle_API_LicenseKey;
    QStringList Secrets; ///< parts of requests that the patterns log does not show

    /// Does nothing while a run is under way. An empty list ends inside the call.
    void Run(const SearchJobs &jobs, bool clearStatusList = true, bool insertBaseHref = true);
    void Pause(bool pause = true, bool forced = false);
    /// With `bSlowShutDown` the run ends only when the submissions that have gone out are answered.
    void Cancel(bool bSlowShutDown = false);

    /// Seconds between two requests to an engine where its own delay is shorter. Holds for the
    /// runs that start afterwards.
    void SetDelayRange(int minimum, int maximum);
    /// For BeginRun: searches that an earlier run finished are not run again.
    void MarkSearchAsComplete(const QString &description);

    int CurrentState() const;
    int RunningCount() const;
    int UnrunCount() const;
    int FailedCount() const;
    int SuccessfulCount() const;
    /// The text with the unrun, running and failed searches for %1, %2 and %3.
    QString CountersText(const QString &text) const;
    bool RunCancelled() const;
    bool LostConnection() const;
    /// True under the IDString of each search that succeeded.
    const CCollectionEx<bool> &SuccessfulSearches() const;
    SearchLines &ProgressList() const;
    SearchLines &FailedList() const;
    /// Skips the engine that the run waits for.
    void EscapeKeyPressed();
    /// What the engine has not been sent yet fails for this reason.
    void SkipEngine(const QString &engine, const QString &reason);

signals:
    // Handlers run inside the call; they may change the search, pause or cancel.
    void BeforeDownload(const SearchJob &search, bool nextPage);
    void BeginRun();
    void DownloadComplete(const SearchJob &search, bool success);
    void DownloadError(const SearchJob &search, const QString &description);
    void EndRun(bool success);
    void OverrideDescription(const SearchJob &search, QString &description);
    void StatusChanged();

private:
    struct Private;
    std::unique_ptr<Private> d;
};
