#pragma once

#include <QString>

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
/// For how many days the page keeps its rows. The scheduler's window asks for it.
int DaysKept();
/// Puts the row on top and drops those that are too old. False when the page stayed as it was.
bool AddRow(const Row &row);
/// In an unattended run, a row with this plain text for the mission whose turn it is.
void AddMissionRow(const QString &message, const QString &status);
} // namespace RunLog
