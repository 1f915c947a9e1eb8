#pragma once

#include <QString>

struct MissionDataType;

/// The files of one report run.
struct ReportRunFiles {
    explicit ReportRunFiles(const MissionDataType &mission);

    QString sReportPath; ///< the results folder
    QString sMenuFileName; ///< full path
    QString sDetailURL; ///< file name of the first engine's detail report
    QString HistoryFile;
    QString LastRunFile;
    QString PreviousDayFile;
    // The same in the form that they once had
    QString OldHistoryFile;
    QString OldLastRunFile;
    QString OldPreviousDayFile;
};
