#pragma once

#include <QStringList>

/// Which missions go where.
struct MigrationChoices {
    QString SourceFolder{};
    QString DestinationFolder{};
    QString ReporterResultsFolder{};
    QString SubmitterResultsFolder{};
    bool MoveFiles = false;
    bool Overwrite = false; ///< missions that the destination has already

    /// The names of a folder's missions, kind after kind.
    static QStringList MissionsIn(const QString &folder);
};
