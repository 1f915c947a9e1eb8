#pragma once

#include "analysis/CCriticComparisonPages.h"

/// Reads the list of an engine's top pages that a ranking run left.
namespace TopPagesFile {
/// Throws RunTimeError when the file cannot be read.
QStringList ReadLines(const QString &path);
/// Fills the page from its line, and answers with the number of results that were skipped before it.
int ParseLine(const QString &line, CCriticComparisonPage &page);
/// A page for each rank; those beyond the file's end have no address.
CCriticComparisonPages Read(const QString &path, int count, const QString &engine);
} // namespace TopPagesFile
