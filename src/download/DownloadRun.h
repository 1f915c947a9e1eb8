#pragma once

#include "download/CAsyncDnsClient.h"
#include "download/Download.h"
#include "download/EngineTimes.h"
#include "download/LinkedFiles.h"
#include "download/PageCounts.h"
#include "download/PageText.h"
#include "download/ProxySettings.h"
#include "download/SearchQueue.h"
#include "engines/NextPage.h"
#include "platform/HttpXObject.h"

#include <QTimer>

#include <functional>
#include <map>

/// For objects that may be dropped from inside their own notification.
struct DeleteLater {
    void operator()(QObject *object) const { object->deleteLater(); }
};

/// One request of a search, from its dispatch to its end.
struct Transfer {
    SearchJob Search;
    std::unique_ptr<HttpXObject, DeleteLater> Http;
    bool WaitsForHost = false; ///< its host's address is being looked up
    QByteArray Page; ///< as the search's file will hold it, if it is accepted
    QString Key; ///< the user's own, which nothing but the request itself holds
    bool Post = false;
    bool ParsePattern = false; ///< the search's value when the answer came
};
using TransferPtr = std::shared_ptr<Transfer>;

/// What goes into a request's header lines besides the search itself.
struct RequestKind {
    bool Redirected = false;
    bool FullReferer = false;
    // Of the stored copy of a linked file
    QString LastModified;
    QString Size;
    QString ETag;
};

/// What an answer means for its search.
struct Verdict {
    CommonProcs::UrlParts Base; ///< for the links of the page
    MissionModule2::PageCheck Check; ///< what the engine's rules say, in a mission's run
    bool AllDone = false; ///< no further page is wanted
    bool AtOnce = false; ///< the next request belongs to the same page
};

inline const QString PageLimitReached = QStringLiteral("The engine's page limit is reached.");

/// The run of a Download.
///
/// Signals run the host's code inside the call, and questions let events run: afterwards the
/// run may be paused, ended or a new one. Who goes on looks first whether the transfer is
/// still Current, or the run number the same.
struct Download::Private : IHttpXComNotify {
    explicit Private(Download *control);
    ~Private() override;

    Download *q;
    RunState State = Idle;
    int RunNumber = 0;
    bool RunCancelled = false;
    bool LostConnection = false;
    QSet<qint32> Begun; ///< the searches that are not finished
    int UnrunCount = 0; ///< searches not begun
    bool InsertBaseHref = true;
    bool ResolveHosts = true;
    ProxySettings Proxy;
    QTimer Timer1;
    QTimer AnswerTimer;

    QList<TransferPtr> Transfers; ///< the searches with a request under way
    QList<TransferPtr> Answered; ///< those whose answer waits to be handled
    SearchQueue Unrun;
    SearchQueue Failed; ///< waiting for another try, the earliest failure first
    CCollectionEx<bool> Succeeded;
    QSet<qint32> Submitted; ///< the searches whose present attempt has sent its submission
    QMultiHash<QString, SearchJob> ByDescription; ///< filled for MarkSearchAsComplete only
    SearchLines ProgressLines;
    SearchLines FailureLines;

    EngineTimes Engines;
    PageCounts Pages;
    LinkedFiles Linked;
    std::map<QString, std::unique_ptr<CAsyncDnsClient, DeleteLater>> HostLookups;
    QHash<QString, QString> HostAddresses;
    QHash<QString, int> HostFailures;
    QSet<std::pair<QString, QString>> ReportedErrors; ///< of this run: engine and kind of error
    QString WaitingEngine; ///< named in the waiting message
    int RedirectAnswer = 0; ///< to the question about redirected pages; kept when meant for all

    // Run: Download.cpp
    bool IsCurrent(const TransferPtr &transfer) const
    {
        return State == Running && Transfers.contains(transfer);
    }
    void ReadSettings();
    void Clear();
    void QueueJobs(QList<SearchJob> jobs);
    void PreparePageLimit(const EngineClass &search);
    void HoldBack(const QString &engine, double seconds, const QString &why);
    void ListWaiting(const SearchJob &search);
    void UnlistWaiting(const QString &engine);
    void Release(const TransferPtr &transfer);
    void StartOver(EngineClass &search);
    void Requeue(const TransferPtr &transfer, bool afterDelay);
    void PauseRun(bool forced);
    void ResumeRun(bool forced);
    void Abandon(const TransferPtr &transfer);
    void ShutDownSlowly();
    void FinishRun(bool cancelled, bool lostConnection);
    void SendErrorReports();
    void MarkComplete(const SearchJob &search, const QString &name);
    QString DescriptionOf(const SearchJob &search);
    static QString TimeText();

    // Dispatch: DownloadDispatch.cpp
    int SlotCount() const { return std::max(1, q->MaxSimulDownloads); }
    void Timer1_Timer();
    void DLACTION_CHECK();
    void QueueRetries();
    SearchJob NextSearch();
    bool IsHeldBack(const EngineClass &search);
    bool IsEngineBusy(const EngineClass &search) const;
    void ShowProgress(const SearchJob &search);
    void ShowWaitingMessage();
    void ShowCountdown();
    void FailHangingRequests();

    // Requests: DownloadRequests.cpp
    void RUNSEARCHENGINE(const SearchJob &search);
    void StartRequest(const TransferPtr &transfer);
    void PrepareHttp(Transfer &transfer);
    RequestKind ChooseAddress(Transfer &transfer);
    void CountPage(const EngineClass &search, const QString &address, bool redirected);
    void SetHeaders(Transfer &transfer, const RequestKind &kind);
    void FindHost(const TransferPtr &transfer);
    void LookUp(const QString &host);
    void HostFound(const QString &host, const QString &address);
    void Issue(const TransferPtr &transfer);

    // Answers: DownloadAnswers.cpp
    void StateChanged(HttpXObject *http, int newState, int oldState) override;
    void Progress(HttpXObject *http, const QString &method, HttpRequest &request, HttpResponse &response,
                  qint64 position, qint64 total) override;
    void HandleNextAnswer();
    void HandleAnswer(const TransferPtr &transfer);
    void StoreCookies(const Transfer &transfer);
    void FollowRedirect(const TransferPtr &transfer, const CommonProcs::UrlParts &base);
    bool ConfirmRedirect(const TransferPtr &transfer, const QString &location);
    bool HandlePage(const TransferPtr &transfer, const PageText &page, Verdict &verdict);
    void GoOn(const TransferPtr &transfer, const Verdict &verdict);
    void Complete(const TransferPtr &transfer);

    // Pages: DownloadPages.cpp. False: the search has failed.
    QString PreparePage(Transfer &transfer, const PageText &page);
    void StorePage(const Transfer &transfer);
    bool AcceptPage(const TransferPtr &transfer, const QString &page, Verdict &verdict);
    bool ContinuePagedSearch(const TransferPtr &transfer, const QString &page, Verdict &verdict);
    void TakeSearchTemplate(EngineClass &search, const QString &page, MissionModule2::PageCheck &check);
    bool ContinueSinglePage(const TransferPtr &transfer, const QString &page, Verdict &verdict);
    void PrepareLogIn(Transfer &transfer, const QString &page);
    bool PrepareSubmission(const TransferPtr &transfer, const QString &page, Verdict &verdict);

    // Failures: DownloadFailures.cpp
    void Attempt(const TransferPtr &transfer, const std::function<void()> &work);
    void HANDLEHTTPERROR(const TransferPtr &transfer, const QString &description, bool quietly = false);
    void LinkedFileFailed(const TransferPtr &transfer);
    void SendErrorReport(const QString &engine, const QString &code, const QString &message, bool submission);
    void ReportFailure(const EngineClass &search, const QString &description);
    bool ConnectionError(const TransferPtr &transfer, const QString &message);
    void FailAllRunningSearchesForEngine(const QString &engine, const QString &message);
    void SkipAllSearchesForEngine(const QString &engine, const QString &reason);
    bool IsNetworkSilent() const;
    void GiveUpSilentNetwork();
    int RetryLimit(const EngineClass &search) const;
    void SaveError(const QString &engine, const QString &code, const QString &message);
};
