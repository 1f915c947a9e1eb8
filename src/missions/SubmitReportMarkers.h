#pragma once

#include <QString>

/// Comments in the submitter's reports by which the archive and the upload find their way.
namespace SubmitReportMarkers {
inline const QString DateTime = QStringLiteral("<!--REPORT DATETIME(");
inline const QString ReportLink = QStringLiteral("<!--REPORT LINK-->");
inline const QString ArchiveLinks = QStringLiteral("<!--ARCHIVE LINKS-->");
inline const QString ArchiveLinksEnd = QStringLiteral("<!--ARCHIVE LINKS END-->");
} // namespace SubmitReportMarkers
