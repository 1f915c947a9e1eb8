#pragma once

#include <QStringList>

struct SubmitterMission;

/// The files of one submitter mission in its results folder. Names carry the mission's number,
/// so missions can share a folder.
class SubmitResultFiles {
public:
    explicit SubmitResultFiles(const SubmitterMission &mission);

    /// As it is spelled on disk.
    QString Folder() const { return m_folder; }

    enum Kind {
        Report = 0,
        Reply = 1, ///< of the row `searchId`
        ArchivedReport = 2, ///< of the run at `dateTime`
        ArchivedReply = 3,
        // Patterns
        ReportsOfAllMissions = 4,
        Replies = 5,
        ArchivedReports = 6,
        ArchivedReplies = 7, ///< of the run at `dateTime`
    };
    QString GetSubmitResultFilename(Kind kind, double dateTime = 0, int searchId = -1) const;
    /// The names of all that the mission's runs have left.
    QStringList OfMission() const;
    /// The full paths of the submitter's files that match one of the patterns.
    QStringList Existing(Kind pattern, double dateTime = 0) const;
    /// The page that View Results opens; `spaced` is its name in earlier versions.
    QString GetSubmitResultsPagePath(bool spaced = false) const;
    /// That page under either name; empty without one.
    QString ExistingResultsPage() const;
    /// The user's own pages under the names of the report and the results page.
    QStringList OwnPages() const;

    /// When the run of an archived report took place.
    static double ArchivedDate(const QString &archivedReport);
    static QString GetArchivedResultName(const QString &reply, double dateTime);
    /// Moves the last run's report, and with `keepReplies` its replies, into the archive, and
    /// drops runs older than `days`. Throws RunTimeError when the report cannot be moved.
    void ArchivePriorResults(bool keepReplies, int days) const;
    /// Reports, replies and archive; the results page too, unless another mission's report is there.
    void DeleteAll() const;
    /// Another mission beside this one's file that has the same result files; empty without one.
    QString OtherMission(const QString &missionFile) const;

private:
    void ArchiveReport(bool keepReplies) const;
    void DeleteArchivedRun(const QString &report) const;

    QString m_folder;
    QString m_mission;
};
