#pragma once

#include "analysis/CCriticComparisonPages.h"

struct CriticPhrase;

/// A page as it is read from its file.
struct SavedPage {
    QString Text{}; ///< the markup, with its character references
    double ModifiedDate = 0; ///< as the server told it; 0 when it did not
    ReasonsEnum Problem = NoChangeDetected; ///< anything else: there is nothing to measure

    /// Whether an exact phrase, or one word of another, occurs anywhere in any letter case.
    bool Mentions(const CriticPhrase &phrase) const;
};

namespace ModAnalyzer {
/// With a marker that occurs, the text is what follows it.
SavedPage NormalizePageText(const QString &path, const QString &startMarker = {});
/// The file for a server's answer: the same bytes, with the character set and the date that only
/// the answer's headers tell.
QByteArray SavedPageBytes(QByteArray body, QString charset, const QString &lastModified);
/// One of the three forms of an HTTP date as "Sun, 06 Nov 1994 08:49:37 GMT"; empty for anything else.
QString ParseLastModifiedHeader(const QString &value);

/// What is saved in the place of whatever a server says of a missing page.
inline constexpr char NotFoundPage[] = "<html><head></head><body>404 Not Found</body></html>";
inline constexpr int ShortestPage = 20;
} // namespace ModAnalyzer
