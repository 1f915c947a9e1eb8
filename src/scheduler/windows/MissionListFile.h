#pragma once

#include <QString>

class QWidget;

/// Writes the list of a START token into `knownFile`, if that exists, else into a file that the user
/// names. Answers with the file's path; empty when the user cancels.
QString WriteMissionListFile(const QString &list, const QString &knownFile, const QString &applicationName,
                             QWidget *owner);
