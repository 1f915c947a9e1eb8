#pragma once

#include <QList>
#include <QString>

/// The way to one report of the log-analysis product's report server.
struct ReportConnection {
    QString Name{};
    QString Account{}; ///< on the hosted service; empty for an installation of the user's own
    QString Server{};
    QString Port{};
    QString User{};
    QString Pass{};
    QString Profile{};
    QString ProfileName{};
    QString Template{};
    QString TemplateName{};
    QString Report{};
    QString ReportName{};

    /// The stored form of one that cannot be deciphered: it is saved again as it was.
    QString Unreadable{};

    bool operator==(const ReportConnection &) const = default;
};

/// The user's connections, enciphered in the settings file.
namespace ReportConnections {
QList<ReportConnection> LoadServerList();
/// Replaces all of them, or throws and replaces none.
void SaveServerList(const QList<ReportConnection> &connections);
} // namespace ReportConnections
