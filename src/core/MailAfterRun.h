#pragma once

#include <QString>

#include <functional>

/// The step of a run's end that mails the reports, for missions of every kind.
namespace MailAfterRun {
enum class Place { ResultsFolder, UploadAndMail };

/// Sends, and tells how that went: an unattended run tells the run log, another one tells the
/// user of a failure, after showing where to mend it. `missionKind` is "Zevazezu" or "Submitter".
bool Send(const QString &missionKind, const std::function<void()> &send,
          const std::function<void(Place)> &goTo);
/// For the run's last row in the run log, which is the one that is seen first.
QString NotSentText();
} // namespace MailAfterRun
