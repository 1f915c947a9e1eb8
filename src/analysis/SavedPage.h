#pragma once

#include "analysis/CCriticComparisonPages.h"

/// A page as it is read from its file.
struct SavedPage {
    QString Text{}; ///< the markup, with its character references
    double ModifiedDate = 0; ///< as the server told it; 0 when it did not
    ReasonsEnum Problem = NoChangeDetected; ///< anything else: there is nothing to measure
};

namespace ModAnalyzer {
/// With a marker that occurs, the text is what follows it.
SavedPage NormalizePageText(const QString &path, const QString &startMarker = {});
/// What is saved in the place of whatever a server says of a missing page.
inline constexpr char NotFoundPage[] = "<html><head></head><body>404 Not Found</body></html>";
} // namespace ModAnalyzer
