#pragma once

#include <QString>

/// What the maker may set in one place, and the installation's own pass phrases.
namespace SystemSettings {
inline constexpr QStringView ErrorReportAddress = u""; ///< empty: nothing is sent
inline constexpr QStringView GoogleWebAPIPage = u"https://developers.google.com/custom-search";
inline constexpr QStringView AnonymousFtpPassword = u"guest@example.com";

/// Made at random at the first start and kept in keys.ini of the program folder,
/// which only the user can read.
QString StoredPasswordPassPhrase();
QString ProtectedDataPassPhrase();
} // namespace SystemSettings
