#include "platform/CurlLoop.h"

#include "platform/CurlFunctions.h"

#include <QSocketNotifier>
#include <QThreadStorage>

std::shared_ptr<CurlLoop> CurlLoop::OfThisThread()
{
    CurlFunctions::SetUp();
    static QThreadStorage<std::shared_ptr<CurlLoop>> loops;
    if (!loops.hasLocalData())
        loops.setLocalData(std::shared_ptr<CurlLoop>(new CurlLoop));
    return loops.localData();
}

CurlLoop::CurlLoop()
    : m_multi(curl_multi_init())
{
    curl_multi_setopt(m_multi, CURLMOPT_SOCKETFUNCTION, &CurlLoop::WatchSocket);
    curl_multi_setopt(m_multi, CURLMOPT_SOCKETDATA, this);
    curl_multi_setopt(m_multi, CURLMOPT_TIMERFUNCTION, &CurlLoop::SetTimer);
    curl_multi_setopt(m_multi, CURLMOPT_TIMERDATA, this);
    // By default idle connections are dropped whenever few transfers run.
    curl_multi_setopt(m_multi, CURLMOPT_MAXCONNECTS, 64L);
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, [this] { Act(CURL_SOCKET_TIMEOUT, 0); });
}

CurlLoop::~CurlLoop()
{
    curl_multi_cleanup(m_multi);
}

void CurlLoop::Add(CURL *transfer, const Finished &finished)
{
    m_transfers.insert(transfer, finished);
    curl_multi_add_handle(m_multi, transfer);
}

void CurlLoop::Remove(CURL *transfer)
{
    if (m_transfers.remove(transfer))
        curl_multi_remove_handle(m_multi, transfer);
}

int CurlLoop::WatchSocket(CURL *, curl_socket_t socket, int what, void *loop, void *)
{
    auto *const self = static_cast<CurlLoop *>(loop);
    // Notifiers are kept for the next connection that gets the same number: this may
    // run inside their own signal.
    Notifiers &notifiers = self->m_notifiers[socket];
    const auto watch = [&](QSocketNotifier *&notifier, QSocketNotifier::Type type, int event, bool on) {
        if (on && !notifier) {
            notifier = new QSocketNotifier(socket, type, self);
            connect(notifier, &QSocketNotifier::activated, self,
                    [self, socket, event] { self->Act(socket, event); });
        } else if (notifier) {
            notifier->setEnabled(on);
        }
    };
    const bool removed = what == CURL_POLL_REMOVE;
    watch(notifiers.Read, QSocketNotifier::Read, CURL_CSELECT_IN, !removed && (what & CURL_POLL_IN));
    watch(notifiers.Write, QSocketNotifier::Write, CURL_CSELECT_OUT, !removed && (what & CURL_POLL_OUT));
    return 0;
}

int CurlLoop::SetTimer(CURLM *, long milliseconds, void *loop)
{
    QTimer &timer = static_cast<CurlLoop *>(loop)->m_timer;
    if (milliseconds < 0)
        timer.stop();
    else
        timer.start(int(milliseconds));
    return 0;
}

void CurlLoop::Act(curl_socket_t socket, int events)
{
    int count = 0;
    curl_multi_socket_action(m_multi, socket, events, &count);
    while (const CURLMsg *const message = curl_multi_info_read(m_multi, &count)) {
        if (message->msg != CURLMSG_DONE)
            continue;
        CURL *const transfer = message->easy_handle;
        const CURLcode code = message->data.result;
        const Finished finished = m_transfers.take(transfer);
        curl_multi_remove_handle(m_multi, transfer);
        if (finished)
            finished(code);
    }
}
