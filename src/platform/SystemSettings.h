#pragma once

#include <QString>

/// What the maker may set in one place, and the installation's own pass phrases.
namespace SystemSettings {
inline constexpr QStringView AnonymousFtpPassword = u"guest@example.com";

// Settings of the build, empty unless the distributor gives them. An environment variable of the
// setting's name goes before it.

QString WebSite(); ///< without a slash at its end
QString ErrorReportAddress();
QByteArray UpdateKey(); ///< downloaded programs are signed with its private half

/// Made at random at the first start and kept in keys.ini of the program folder,
/// which only the user can read.
QString StoredPasswordPassPhrase();
QString ProtectedDataPassPhrase();
/// That of the installation in another folder; empty when there is none.
QString StoredPasswordPassPhraseOf(const QString &folder);
} // namespace SystemSettings
