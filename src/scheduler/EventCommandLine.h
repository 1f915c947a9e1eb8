#pragma once

#include <QStringList>

#include <optional>

/// An event's command line: words such as CLOSE and tokens such as RETRY(3,15), among whatever the
/// user typed. Tokens are found in any letter case, but never within the parentheses of another.
namespace EventCommandLine {
bool HasFlag(const QString &line, const QString &word);
/// A new word goes to the end.
QString WithFlag(const QString &line, const QString &word, bool present);
/// The token goes to the end; without arguments it goes away.
QString WithToken(const QString &line, const QString &word, const std::optional<QString> &arguments);
/// What stands between the token's parentheses.
std::optional<QString> Arguments(const QString &line, const QString &word);
/// The token keeps its place.
QString WithArguments(const QString &line, const QString &word, const QString &arguments);

/// As the main program understands it: its own words in capitals.
QString ForMainProgram(const QString &line);

/// A path as it can stand in a token: commas and parentheses become codes such as {A:44}.
QString Escaped(const QString &path);
/// A faulty code stays as it is.
QString Unescaped(const QString &text);

/// As START and the key MissionList have them: those of the folder by name, others by path.
QString ListOfMissions(const QStringList &missions, const QString &folder);
QStringList MissionsOfList(const QString &list, const QString &folder);
bool IsInFolder(const QString &path, const QString &folder);

/// The path of the file of mission names that START gives in place of a list; empty without one.
QString ListFile(const QString &line, const QString &missionFolder);
} // namespace EventCommandLine
