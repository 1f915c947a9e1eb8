#pragma once

#include "connectors/ReportConnection.h"

#include <QStringList>

#include <functional>
#include <optional>

/// The export requests of the log-analysis product's report server. Events run during each.
namespace ReportServer {
/// The only template that gives keywords as a plain table.
inline constexpr QStringView KeywordTemplate = u"_internal_rkx.lct";

/// Something that the user knows by its name and the server by its id.
struct Choice {
    QString Name;
    QString Id;
};
QList<Choice> KeywordReports();
/// The ids are the server's date macros, ready for an address.
QList<Choice> DateRangeMacros();

// Each tells the user why, when it brings nothing, unless it was cancelled.
std::optional<QList<Choice>> FetchProfiles(const ReportConnection &connection,
                                           const std::function<bool()> &cancelled);
std::optional<QStringList> FetchKeywords(const ReportConnection &connection, const QString &dateMacro,
                                         const std::function<bool()> &cancelled);
} // namespace ReportServer

/// User names and passwords on their way to the server, under the phrase that it shares with us.
namespace ReportServerCipher {
/// Fit for an address as it stands.
QString Encrypt(const QString &text);
} // namespace ReportServerCipher
