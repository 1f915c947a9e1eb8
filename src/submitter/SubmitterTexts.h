#pragma once

#include <QStringList>

/// Pieces that the submitter's messages share.
namespace SubmitterTexts {
/// What stands for the empty name of a home page.
QString HomePage();
/// The entry above the engines under which a mission keeps its site's general category.
QString BestCategory();
/// Why nothing can be submitted while no site is defined, and what can be done instead.
QString NoSites();
QString NoSitesTitle();
/// For the file dialogs.
QString MissionFileFilter();
/// Names in a sentence, with the user's list separator.
QString Listed(const QStringList &names);
} // namespace SubmitterTexts
