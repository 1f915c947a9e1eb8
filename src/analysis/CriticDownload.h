#pragma once

#include "analysis/CCriticComparisonPages.h"

struct AnalysisRun;

/// The pages that an analysis fetches, and where they are kept.
namespace ModAnalyzer {
struct PageDownload {
    QString UrlToDownload{};
    QString MainPageDomain{}; ///< names the first folder
    QString LabelPrepend{}; ///< for the status bar
    bool RetryDownload = false;
    bool ReuseTodaysDownload = false; ///< without asking
    bool ProposeNewCopy = false; ///< when asking
    bool SkipSizeWarnings = false;
    bool AnyContent = false; ///< the answer need not call itself HTML
};

struct DownloadedPage {
    QString FileName{}; ///< empty: there is none, for that Reason or after a cancel
    ReasonsEnum Reason = NoChangeDetected; ///< with a file, only that it was cut
};

/// Lets events run, and may ask the user. A missing page is saved as NotFoundPage. Throws
/// RunTimeError when the file cannot be written.
DownloadedPage GetDownloadedFile(AnalysisRun &run, const PageDownload &download);
/// Gives a page without a file its file, or the reason why it has none. False in the latter case.
bool FetchPage(AnalysisRun &run, CCriticComparisonPage &page, PageDownload download);
/// Always the same file for an address, within the download folder. Makes its folder; empty when
/// that fails.
QString GetDownloadFileName(const QString &address, const QString &mainPageDomain);
/// Of an address with or without a scheme; with its port.
QString HostOf(const QString &address);

inline int LongestDownloadMs = 120'000; ///< a page that trickles for longer has no end; tests wait less
} // namespace ModAnalyzer
