#pragma once

#include <QHash>
#include <QObject>
#include <QTimer>

#include <curl/curl.h>

#include <functional>
#include <memory>

class QSocketNotifier;

/// libcurl's transfers of one thread, driven by that thread's event loop. They share
/// connections and looked-up names.
class CurlLoop : public QObject {
public:
    /// Called once when a transfer has ended by itself; the handle is free again.
    using Finished = std::function<void(CURLcode)>;

    static std::shared_ptr<CurlLoop> OfThisThread();
    ~CurlLoop() override;

    /// The transfer starts from the event loop, never inside this call.
    void Add(CURL *transfer, const Finished &finished);
    /// Ends a transfer early. Not to be called from libcurl's own call-backs.
    void Remove(CURL *transfer);

private:
    struct Notifiers {
        QSocketNotifier *Read = nullptr;
        QSocketNotifier *Write = nullptr;
    };

    CurlLoop();
    static int WatchSocket(CURL *, curl_socket_t socket, int what, void *loop, void *);
    static int SetTimer(CURLM *, long milliseconds, void *loop);
    void Act(curl_socket_t socket, int events);

    CURLM *m_multi = nullptr;
    QTimer m_timer;
    QHash<curl_socket_t, Notifiers> m_notifiers;
    QHash<CURL *, Finished> m_transfers;
};
