#pragma once

#include "reportstore/Database.h"

/// A stored view cannot read another file. So the control database lists, in its table LinkedTables,
/// the tables of other files that go by a name in it.
namespace LinkedTables {
struct Link {
    QString Name;
    QString File;
    QString Table;
};

/// In the order of their names.
QList<Link> All(Database &control);
bool Exists(Database &control, const QString &name);
/// Replaces one of the same name.
void CreateLinkTable(Database &control, const QString &controlPath, const Link &link);
void Repoint(Database &control, const QString &name, const QString &file);
void DeleteLinkTable(Database &control, const QString &name);
/// Lets this connection read the links that the statement names, itself or through a saved query.
void Reach(Database &database, const QString &sql);
} // namespace LinkedTables
