#pragma once

#include <QString>

class Database;

/// Adds the columns that older stores lack. A step finds out itself what is missing, so one that was
/// interrupted can be run again.
namespace Migration {
/// The decimal symbol of definitions, and the minor version.
void MigrateStep1(const QString &store, Database &control);
/// The run time, as part of the key of the statistics.
void MigrateStep2(const QString &store, Database &control);
} // namespace Migration
