#pragma once

#include <QString>

#include <optional>

/// The page that tells what scheduled runs did, newest first. The main program and the
/// scheduler both write it.
namespace RunLog {
struct Row {
    QString Mission;
    QString Message;
    QString Status;
    QString Report = QStringLiteral("&nbsp;");
};

QString PagePath();
/// Puts the row on top. With `oldestDay` (a date) older rows go. False when the page
/// stayed as it was.
bool AddRow(const Row &row, std::optional<double> oldestDay = std::nullopt);
/// In an unattended run, a row with this plain text for the mission whose turn it is.
void AddMissionRow(const QString &message, const QString &status);
} // namespace RunLog
