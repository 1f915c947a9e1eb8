#pragma once

#include <QString>

/// A host whose name is not English stands in three spellings: "müller.example",
/// "xn--mller-kva.example" and "m%C3%BCller.example".
namespace HostNames {
/// The one that name servers know, and in which hosts are compared.
QString Ascii(const QString &host);
/// The host itself, and its other spellings.
QStringList Spellings(const QString &host);
} // namespace HostNames
