#pragma once

#include "download/ProxySettings.h"
#include "platform/HttpXObject.h"

/// Fetches one page while events run: callers must expect their window to be gone
/// afterwards. Redirects are the caller's business.
class CHttpClient {
public:
    CHttpClient()
        : m_proxy(ProxySettings::Read())
    {
    }

    int timeout = 45; ///< seconds

    /// The page's text, expanded and decoded. A failure gives an empty text, or, unless
    /// silent, throws RunTimeError. Credentials before a host that begins with "www."
    /// become an Authorization header.
    QString DownloadWebpage(const QString &URL, bool bSilent, bool DontIncludeReferrer = false);

    HttpResponse ServerResponse; ///< of the last request that was answered
    QString NormalizedURL; ///< of the last request

private:
    ProxySettings m_proxy;
};
