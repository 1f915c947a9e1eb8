#pragma once

#include "platform/HttpXObject.h"

#include <functional>

struct FileDownload {
    QString URL{};
    QString LocalFile{}; ///< empty: the answer is only handed back
    int Timeout = 15; ///< seconds of silence, multiplied by the user's TimeOutFactor
    QString UserDescription{}; ///< for the status bar
    bool EmulateNetscape = false; ///< sends a browser's headers,
    QString EngineName{}; ///< those of this engine's definition when one is named
    bool DoGUnzip = true; ///< false stores a compressed answer as it came
    qint64 SizeLimit = 0; ///< above 0: so many bytes are enough
    QByteArray Body{}; ///< form data to post; empty asks with GET
    qint64 GaugeMaximum = 0; ///< the length that is expected, however great; 0: what the server names
    bool KeepStatusGauge = false; ///< the gauge, and clearing the status bar, are the caller's
    std::function<bool()> Cancelled{}; ///< asked again and again; true ends the download
};

struct DownloadedFile {
    bool Stored = false; ///< whatever the answer's status; else an older file is untouched
    bool AbortedForSize = false;
    HttpResponse Response{}; ///< status line and headers; empty when no answer came
    QString Problem{}; ///< why nothing was stored, or the status of an error page; for the user
};

/// Fetches one address into a file, through the user's proxy and with its progress in the status
/// bar. Events run meanwhile: callers must expect their window to be gone afterwards. Redirects
/// are the caller's business.
DownloadedFile DownloadFile(const FileDownload &download);
