#pragma once

#include <QByteArray>
#include <QString>

/// Enciphers stored passwords: "{KV1}" and URL-safe Base64, one line without commas.
namespace TextCipher {
QString Encrypt(const QString &text, const QString &passPhrase);
/// A text that is not enciphered comes back unchanged, one that cannot be deciphered empty.
QString Decrypt(const QString &text, const QString &passPhrase);
bool IsEnciphered(const QString &text);

/// The same with the installation's own phrase, as passwords are stored. One that cannot be
/// deciphered passes through both as it is, so that no save loses it.
QString EncryptPassword(const QString &password);
QString DecryptPassword(const QString &stored);
/// Why a password that is still enciphered serves for no log-in.
QString UnreadablePasswordText();

QByteArray EncryptBytes(const QByteArray &bytes, const QString &passPhrase);
/// Null when the bytes are damaged or were enciphered under another phrase.
QByteArray DecryptBytes(const QByteArray &bytes, const QString &passPhrase);
} // namespace TextCipher
