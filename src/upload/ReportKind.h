#pragma once

#include "upload/ReportOptions.h"

#include <QString>

#include <array>

enum class ReportKind {
    EngineSummary,
    Competitive,
    Summary,
    PageKeyword,
    Detail,
    Trend,
    Alert,
    Log,
    UrlVerification,
    KeywordSummary,
};

/// How the ranking reports of one kind are chosen, found, and marked where others link to them.
struct ReportSet {
    ReportKind Kind;
    bool ReportOptions::*Chosen;
    QLatin1StringView Files;
    QLatin1StringView Block;
};

/// In the order in which they are prepared.
inline constexpr auto ReportSets = [] {
    using namespace Qt::StringLiterals;
    using enum ReportKind;
    return std::to_array<ReportSet>({
        {Detail, &ReportOptions::UploadDetail, "Detail-*.htm"_L1, "DetailReportCode"_L1},
        {EngineSummary, &ReportOptions::UploadConcise, "EngineSummary-*.htm"_L1,
         "EngineSummaryReportCode"_L1},
        {KeywordSummary, &ReportOptions::UploadKeywordSummary, "KeywordSummary-*.htm"_L1,
         "KeywordSummaryReportCode"_L1},
        {Summary, &ReportOptions::UploadSummary, "Summary-*.htm"_L1, "SummaryReportCode"_L1},
        {Trend, &ReportOptions::UploadTrend, "Trend-*.htm"_L1, "TrendReportCode"_L1},
        {PageKeyword, &ReportOptions::UploadPageKeyword, "PageKey-*.htm"_L1, "PageKeywordReportCode"_L1},
        {Competitive, &ReportOptions::UploadCompetitive, "Comp-*.htm"_L1, "CompetitiveReportCode"_L1},
        {Alert, &ReportOptions::UploadAlert, "Alert-*.htm"_L1, "AlertReportCode"_L1},
        {UrlVerification, &ReportOptions::UploadURLVerify, "URLVer-*.htm"_L1, "UrlVerificationReportCode"_L1},
        {Log, &ReportOptions::UploadLog, "Log-*.htm"_L1, "LogReportCode"_L1},
    });
}();
