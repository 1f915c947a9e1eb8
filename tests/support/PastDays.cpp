/*
 * Moves what a mission has saved one day back if its last run was today, so that a further run
 * gets a day of its own. The dates in the record, the day stamps in archives, the dates in other
 * reports and the records of three result files shift by the same count of days. That count is 0
 * when the mission has not run today, and the history is still read for the number of days it
 * holds.
 */
#include "support/PastDays.h"

#include "core/CFile.h"
#include "missions/ReportNames.h"
#include "platform/CommonProcs.h"
#include "platform/DateFormat.h"
#include "results/CReportsDataFile.h"
#include "results/ReportRunFiles.h"
#include "support/WholeFiles.h"

#include <QDir>
#include <QRegularExpression>
#include <QSet>

#include <cmath>

using namespace Qt::StringLiterals;

namespace {
/// Moves the records of a history file into the past; the days that it holds come back.
QSet<double> AgeHistoryFile(const QString &path, int days)
{
    QSet<double> runDays;
    if (!CommonProcs::FileExists(path))
        return runDays;
    CReportsResults results;
    {
        // The inner scope ends the reader before the file is removed and written anew.
        CReportsDataFile file;
        file.OpenDataFile(path);
        file.ReadResultsData(results);
    }
    for (const RankingResult &result : results) {
        result->RunDate -= days;
        // The fraction of a date is its time, so runs at 45000.3 and 45000.8 count as one day.
        runDays.insert(std::floor(result->RunDate));
    }
    QFile::remove(path);
    CReportsDataFile file;
    file.OpenDataFile(path);
    file.WriteResultsData(results);
    return runDays;
}

/// Archived reports carry their day in their names and in the links between them.
void AgeArchives(const QDir &folder, int days)
{
    static const QRegularExpression name(u"(archive_[A-Z])(\\d{8})"_s);
    const auto aged = [days](QString text) {
        // The stamp keeps its eight characters, so the end of the match stays a valid place to
        // search on from. With one day, archive_A20240301 becomes archive_A20240229.
        for (auto match = name.match(text); match.hasMatch(); match = name.match(text, match.capturedEnd())) {
            const QDate day = QDate::fromString(match.captured(2), u"yyyyMMdd"_s).addDays(-days);
            text.replace(match.capturedStart(2), 8, day.toString(u"yyyyMMdd"_s));
        }
        return text;
    };
    // Ascending names move the older day out of the way before the next one takes its name.
    for (const QString &file : folder.entryList({u"archive_*.htm"_s}, QDir::Files, QDir::Name)) {
        CFile report;
        report.OpenFile(folder.filePath(file), CFile::ReadBytes);
        const QString page = aged(report.ReadFile());
        report.CloseAndDelete();
        report.OpenFile(folder.filePath(aged(file)), CFile::ReadWriteBytes);
        report.WritePartialLine(page);
        report.CloseFile();
    }
}

/// The others tell of the day of their run.
void AgeReports(const QDir &folder, int days)
{
    for (const QFileInfo &report : folder.entryInfoList({u"*.htm"_s}, QDir::Files)) {
        const QString path = report.filePath();
        const QString day = MissionModule::EXTRACTREPORTDATETIME(path);
        if (days == 0 || day.isEmpty() || report.fileName().startsWith("archive"_L1))
            continue;
        const QString aged = Dates::Format(CommonProcs::TextToDate(day) - days, u"Long Date"_s);
        WriteAll(path, ReadAll(path).replace(day.toUtf8(), aged.toUtf8()));
    }
}
} // namespace

int MakeRoomForToday(MissionDataType &mission)
{
    const int days = std::floor(mission.LastRunDate) == Dates::Today() ? 1 : 0;
    mission.LastRunDate -= days;
    // Zero stands for no earlier run and has to stay zero.
    if (mission.PreviousRunDate != 0)
        mission.PreviousRunDate -= days;
    const ReportRunFiles files(mission);
    AgeArchives(files.sReportPath, days);
    AgeReports(files.sReportPath, days);
    AgeHistoryFile(files.LastRunFile, days);
    AgeHistoryFile(files.PreviousDayFile, days);
    return int(AgeHistoryFile(files.HistoryFile, days).size());
}
