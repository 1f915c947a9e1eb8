#pragma once

#include "download/ProxySettings.h"
#include "platform/HttpXObject.h"

#include <optional>

/// Fetches one page while events run: callers must expect their window to be gone
/// afterwards.
class CHttpClient {
public:
    CHttpClient()
        : m_proxy(ProxySettings::Read())
    {
    }

    int timeout = 45; ///< seconds of silence
    std::function<bool()> Cancelled; ///< asked again and again; true ends the request
    QString Credentials; ///< "user:password", for an address that has none of its own

    /// The page's text, expanded and decoded. A failure gives an empty text, or, unless
    /// silent, throws RunTimeError. Credentials before a host that begins with "www."
    /// become an Authorization header. Redirects are the caller's business.
    QString DownloadWebpage(const QString &URL, bool bSilent, bool DontIncludeReferrer = false);
    /// The text of the page at which the address's redirects end; NormalizedURL is then that
    /// page's. Nothing when there is no such page, be it that the server answers with an error.
    std::optional<QString> DownloadFinalPage(const QString &URL);

    HttpResponse ServerResponse; ///< of the last request that was answered
    bool CutShort = false; ///< that answer broke off
    QString NormalizedURL; ///< of the last request

private:
    ProxySettings m_proxy;
};
