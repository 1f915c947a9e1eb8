#pragma once

#include "manager/FolderListing.h"
#include "manager/ListColumns.h"

/// The rows of the list of web pages.
namespace WebPages {
QList<ListColumn> Columns();
/// The cells of each page.
QList<QStringList> Rows(const FolderListing &listing, ListOrder order);
} // namespace WebPages
