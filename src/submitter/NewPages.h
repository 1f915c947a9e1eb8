#pragma once

#include "submitter/SubmitterPage.h"

#include <QStringList>

#include <optional>

/// From what the user types, chooses or imports to pages that the list can take. The pages
/// have no engine yet. Domains are as a mission holds them.
namespace NewPages {

/// The typed text, divided at its line ends, and at its commas when the user says so. Nothing when the user
/// cancels.
std::optional<QStringList> Divide(const QString &text);
/// Names and addresses as pages; the domains of other sites join the user's list. None, after
/// a word to the user unless `silent`, when there is nothing to add.
SubmitterPages Read(const QStringList &items, const QString &domain, bool silent);

/// The paths, from the folder on, of its web page files that were changed at or after that time.
QStringList CollectPagesChangedSince(const QString &folder, double earliest, bool subfolders);

/// Pages of other sites or folders would go out with this site's contact data and categories.
/// False when the user does not want that; who agrees once is not warned again.
bool WARNMULTIDOMAINS(const SubmitterPages &pages, const QStringList &engines, const QString &domain,
                      bool &noWarnMultiDomains);
/// Without the engines that take no domain with that ending, unless the user insists.
QStringList AcceptingEngines(const SubmitterPage &page, const QStringList &engines, const QString &domain);
/// How questions name the page.
QString NameOf(const SubmitterPage &page, const QString &domain);
} // namespace NewPages
