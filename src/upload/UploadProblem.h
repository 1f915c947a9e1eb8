#pragma once

#include "platform/Questions.h"

#include <optional>

struct FtpProxy;
struct UploadMission;

/// Where the user can mend a problem.
enum class UploadField {
    None,
    Domain,
    PageName,
    Queue,
    ReportChoice,
    ReportDirectory,
    SubmitDirectory,
    Host,
    Port,
    RemoteDirectory,
    UserName,
    ProxyType,
    ProxyPort,
    UploadDirectory,
    UploadProgram,
};

/// Why an upload cannot go on.
struct UploadProblem {
    QString Text;
    QString Title;
    UploadField Field = UploadField::None;
    QString LogText{}; ///< for the run log, when that is another text
    Questions::Icon Picture = Questions::Icon::Warning;

    /// A box for the user; in an unattended run a row "Failed" in the run log.
    void Report() const;
};

/// What a mission's run has left for the upload that follows it.
struct ReportsOfRun {
    QString Folder;
    bool AreSubmissions = false; ///< else rankings
};

/// Each gives the first problem that it finds.
namespace UploadChecks {
/// Whether the upload would publish other reports: those of another mission, or old ones.
std::optional<UploadProblem> OfRun(const UploadMission &mission, const ReportsOfRun &run);
std::optional<UploadProblem> OfQueue(const UploadMission &mission);
std::optional<UploadProblem> OfReports(const UploadMission &mission);
/// Whether a connection can be tried; without a port that is the usual one.
std::optional<UploadProblem> OfServer(const UploadMission &mission, const FtpProxy &proxy);
/// Makes the folder when it is missing.
std::optional<UploadProblem> OfUploadDirectory(const UploadMission &mission);
} // namespace UploadChecks
