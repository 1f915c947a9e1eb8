#pragma once

#include "missions/PageAccessories.h"
#include "missions/ReportOptions.h"

#include <QStringList>

#include <functional>

struct ReportSet;

/// Makes the copies of a results folder that go to a web site: the chosen reports without
/// links to what stays behind, and the files that they need. The status bar names each file.
class ReportPreparation {
public:
    struct Host {
        /// Appends a line to the results log.
        std::function<void(const QString &)> logResults;
        /// Asked before each file, after pending events have run.
        std::function<bool()> IsCancelled;
    };
    ReportPreparation(const ReportOptions &options, Host host);

    /// Prepares a ranking or submitter results folder into a folder that exists. Moving leaves
    /// archives, pictures, style sheets and scripts where they are. A file that cannot be prepared is named
    /// in the results log whatever `logResults` says, and in the run log of an unattended run; the
    /// others go on and the answer is False. Being cancelled is no failure.
    [[nodiscard]] bool prepareReports(const QString &sourceDirectory, const QString &destinationDirectory,
                                      bool moveFiles, bool logResults);

private:
    /// What the copy of a file holds.
    using Content = std::function<QByteArray(const QString &)>;

    void PrepareRankingPages(const QString &prefix, bool moveFiles);
    void prepareReport(const ReportSet &set, const QString &prefix, bool moveFiles);
    void prepareSubmitterMenu();
    void prepareSubmitterResults();
    void prepareMenuFiles();
    void PrepareFiles(const QStringList &names, bool moveFiles, const Content &content);
    void PrepareFile(const QString &name, bool moveFile, const Content &content);
    void Fail(const QString &path, const QString &cause);

    ReportOptions m_options;
    Host m_host;

    // Of the folder under way
    QString m_source;
    QString m_destination;
    QStringList m_results;
    QStringList m_submissions;
    PageAccessories m_accessories;
    QStringList m_neededAccessories;
    bool m_moveFiles = false;
    bool m_logResults = false;
    bool m_complete = true;
};
