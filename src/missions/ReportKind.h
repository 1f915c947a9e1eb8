#pragma once

#include "missions/MissionDataType.h"
#include "missions/ReportOptions.h"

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

/// The ranking reports of one kind, as all but their writer know them: the menu, the links from report to
/// report, the checks of missions and uploads, and whoever looks for them in a results folder.
struct ReportSet {
    ReportKind Kind;
    int MissionDataType::*Box; ///< 1: the mission writes them
    bool ReportOptions::*Chosen; ///< an upload publishes them
    QLatin1StringView FileWord; ///< "Comp" for "Comp-7.htm"
    /// "CompetitiveReportCode" stands in the comments around what an upload without them cuts out, and
    /// templates know "CompetitiveReportCreated" and "CompetitiveReportFilename".
    QLatin1StringView Block;
    QLatin1StringView Link; ///< the text that leads to them from other reports
    // In the menu; the numbers are those of the localised texts
    int NameNumber;
    QLatin1StringView Name;
    int DescriptionNumber;
    QLatin1StringView Description;

    QString Files() const { return FileWord + QLatin1StringView("-*.htm"); }
    /// "CompetitiveReport".
    QLatin1StringView TemplateName() const { return Block.chopped(4); }
};

/// In the menu's order.
inline constexpr auto ReportSets = [] {
    using namespace Qt::StringLiterals;
    using enum ReportKind;
    using Mission = MissionDataType;
    using Upload = ReportOptions;
    return std::to_array<ReportSet>({
        {EngineSummary, &Mission::chkConcise, &Upload::UploadConcise, "EngineSummary"_L1,
         "EngineSummaryReportCode"_L1, "Engine Summary"_L1, 9305, "Engine Summary Report"_L1, 9306,
         "View your rankings at a glance grouped by search engine.  Great for when you wish to focus on a particular engine."_L1},
        {KeywordSummary, &Mission::chkKeywordSummary, &Upload::UploadKeywordSummary, "KeywordSummary"_L1,
         "KeywordSummaryReportCode"_L1, "Keyword Summary"_L1, 0, "Keyword Summary Report"_L1, 0,
         "View your rankings grouped by keyword and quickly see your total keyword visibility."_L1},
        {Summary, &Mission::chkSummary, &Upload::UploadSummary, "Summary"_L1, "SummaryReportCode"_L1,
         "Summary"_L1, 9307, "Summary Description Report"_L1, 9308,
         "Displays what your <I>summary description</I> listings look like on each Engine.  Make sure they look good to get the best response."_L1},
        {Detail, &Mission::chkDetail, &Upload::UploadDetail, "Detail"_L1, "DetailReportCode"_L1, "Detail"_L1,
         9309, "Detail Report"_L1, 9310,
         "Shows exactly what is positioned above and below you.  Analyze these pages to see what you could do to beat your competition."_L1},
        {Alert, &Mission::chkAlert, &Upload::UploadAlert, "Alert"_L1, "AlertReportCode"_L1, "Alert"_L1, 9311,
         "Alert! Report"_L1, 9312,
         "Alerts you to places where you've declined in rank or have been dropped entirely!  Once your rankings are good, make sure they stay that way."_L1},
        {Trend, &Mission::chkTrend, &Upload::UploadTrend, "Trend"_L1, "TrendReportCode"_L1, "Trend"_L1, 9313,
         "Trend Report"_L1, 9314,
         "Shows a summary of your rank statistics over time by Engine and keyword.  This guide will help you meet your long-term goals for each Engine and keyword."_L1},
        {Competitive, &Mission::chkCompetitive, &Upload::UploadCompetitive, "Comp"_L1,
         "CompetitiveReportCode"_L1, "Competitive"_L1, 9315, "Competitive Analysis Report"_L1, 9316,
         "Compare your keyword position against one or more competing Web sites."_L1},
        {PageKeyword, &Mission::chkPageKeyword, &Upload::UploadPageKeyword, "PageKey"_L1,
         "PageKeywordReportCode"_L1, "Page &amp; Keyword"_L1, 9317, "Page & Keyword Report"_L1, 9318,
         "View the effectiveness of each page on your Web site where a ranking was found. That way you know which pages you should leave alone and which pages you should improve."_L1},
        {Log, &Mission::chkLog, &Upload::UploadLog, "Log"_L1, "LogReportCode"_L1, "Log"_L1, 9611,
         "Log Report"_L1, 9319,
         "Records the last Mission statistics and includes the complete <I>unmodified</I> results from the search engines."_L1},
        {UrlVerification, &Mission::chkURLVer, &Upload::UploadURLVerify, "URLVer"_L1,
         "UrlVerificationReportCode"_L1, "URL Verification"_L1, 9320, "URL Submission Verification Report"_L1,
         9321, "Make sure all of your Web pages get submitted, indexed, and stay that way!"_L1},
    });
}();
