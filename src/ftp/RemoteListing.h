#pragma once

#include <QString>

#include <optional>

/// One line of a server's full folder listing, in the form of Unix or of DOS.
struct RemoteEntry {
    enum Kind { Folder, File, Link };

    Kind Is;
    QString Name;

    /// Nothing for a line that names no entry.
    static std::optional<RemoteEntry> FromLine(const QString &line);
};
