#pragma once

#include "submitter/SubmitterPage.h"

#include <QStringList>

class CMapString;

/// The categories under which engines list a site. Entries are whole, with their alias.
namespace SiteCategories {
/// Those that the engine offers; for no engine the general ones, which the engines' maps translate.
QStringList Entries(const QString &engine = {});
/// The engines of the ticked rows that offer categories, each once.
QStringList EnginesNeedingCategories(const SubmitterPages &rows);
/// Chooses for each engine what comes closest to the general category, and tells the user how
/// that went. False when there was nothing for any of them.
bool AutoSelect(const QString &general, const QStringList &engines, CMapString &choices);
/// What to tell the user when a run would lack a category; else empty.
QString MissingChoices(const SubmitterPages &rows, const CMapString &choices);
} // namespace SiteCategories
