#pragma once

#include <QString>

#include <functional>

/// The texts that a file holds, whatever they mean.
namespace StoredTexts {
using Change = std::function<QString(const QString &key, const QString &text)>;

/// Passes each value of a settings file, a keyed data file or a record store through the change;
/// a list (.txt) as a whole, and the names of fields too, both with an empty key. A file that is
/// none of these, or in which nothing changes, is not written. Throws RunTimeError.
void Rewrite(const QString &path, const Change &change);

/// Enciphers with our own key what one of the other installations enciphered with its own.
/// `folders` are where their keys.ini may lie.
void AdoptPasswords(const QString &path, const QStringList &folders);
} // namespace StoredTexts
