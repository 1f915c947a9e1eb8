#pragma once

#include <QStringList>

#include <optional>

/// Ranking missions and the submitter remember things about the same pages, each under the
/// address as it has it: the one without a scheme, the other with. This is where they meet.
namespace PageKey {
/// The same for all addresses of a page: without scheme, "www." and last "/".
QString Of(const QString &address);
/// Every address with the same key, for looking the page up in a store.
QStringList Spellings(const QString &address);
/// What follows the domain and its "/", however both are spelled; nothing for a page elsewhere.
std::optional<QString> PathBelow(const QString &domain, const QString &address);
} // namespace PageKey
