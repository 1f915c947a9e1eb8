#pragma once

/// Which reports of a results folder are published, and what is taken out of them. The
/// fields are named like their keys in an upload mission's file.
struct ReportOptions {
    bool UploadConcise = false; ///< the Engine Summary
    bool UploadKeywordSummary = false;
    bool UploadSummary = false;
    bool UploadDetail = false;
    bool UploadTrend = false;
    bool UploadAlert = false;
    bool UploadPageKeyword = false;
    bool UploadCompetitive = false;
    bool UploadURLVerify = false;
    bool UploadLog = false;

    bool VisibilityStats = false;
    bool RemoveVisPercent = false; ///< counts only without the non-ranking keywords
    bool RemoveNonRankingKeywords = false;
    bool RemoveActualSearchResults = false;
    bool RemoveEngineBulletins = false;
    bool RemoveArchives = false;

    bool RemoveSubmitArchives = false;
    bool RemoveActualSubmitResults = false;

    friend bool operator==(const ReportOptions &, const ReportOptions &) = default;
};
