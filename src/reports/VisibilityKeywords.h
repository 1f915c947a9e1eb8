#pragma once

#include <QString>

#include <optional>

class CReportsVisibilityStatistics;

/// The keywords by which reports show how visible the user's domain is.
namespace VisibilityKeywords {
/// The value of a keyword, nothing for another name. `excludeSponsored` leaves sponsored
/// listings out of all figures, not only of the keywords made for that.
std::optional<QString> Value(const CReportsVisibilityStatistics &figures, const QString &name,
                             bool excludeSponsored);
} // namespace VisibilityKeywords
