#pragma once

#include <QString>
#include <QStringList>

/// The domains that the user works on, the most recent first.
namespace MissionModule {
QStringList UserDomains();
/// As the list holds it: "https://", which a mission keeps, is no part of a domain.
QString ListedDomain(const QString &domain);
/// False when the list has it already, in whatever letter case.
bool AddUserDomain(const QString &domain);
void RemoveUserDomain(const QString &domain);

/// Notes for the typed domains that begin with "https://" or "http://" which of the two their site uses.
void RememberSchemes(const QString &typed);
/// With "https://" in front where the site is known to use it.
QString WithKnownScheme(const QString &domain);

/// For a box that takes one domain and holds a comma.
void TellOneDomainOnly();

struct DomainEntryRules {
    bool CheckPageName = true; ///< ask whether a page's name belongs into the box
    bool AllowList = false; ///< several domains, separated by commas
    bool SpeaksOfPositions = false;
};
struct DomainEntry {
    QString Text;
    bool Valid = false;
};
/// Checks the text of a window's domain box and returns it in its clean form; tells the user
/// what is wrong. New domains join the user's list.
DomainEntry ValidateDomainEntry(const QString &text, const DomainEntryRules &rules);
} // namespace MissionModule
