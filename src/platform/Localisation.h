#pragma once

#include <QByteArray>
#include <QString>

/// Bytes and texts. Code page -1 is ANSI (windows-1252 everywhere), 65001 UTF-8,
/// others go by their usual number. A character that the page lacks becomes "?".
namespace Localisation {
inline constexpr int Ansi = -1;
inline constexpr int Utf8 = 65001;

QString BytesToText(QByteArrayView bytes, int codePage = Ansi);
QByteArray TextToBytes(QStringView text, int codePage = Ansi);
bool FitsAnsi(QStringView text);

/// The stored form of a text in data files: a line outside the ANSI code page becomes
/// "%EF%BB%BF" and its percent-encoded UTF-8 bytes.
QString EncodeStoredText(const QString &text);
QString DecodeStoredText(const QString &text);

/// The charset that the page's META tags name, else empty.
QString PageCharset(const QString &page);
QString CharsetFromHeaders(const QString &headers);
/// The code page of a charset, -1 for an empty or unknown name.
int SetCharset(const QString &charset);
QString CharsetForCodePage(int codePage);
/// Makes the page declare the charset in its head.
void MarkPageCharset(QString &page, const QString &charset);

/// The user's locale texts: 12 list separator, 14 decimal separator, 32 long date
/// pattern, 49 to 55 short day names from Monday, 68 to 79 short month names.
QString GetLocaleText(int item);
} // namespace Localisation

namespace TextServices {
/// 0 when equal; mode 1 without regard to case.
int CompareText(const QString &a, const QString &b, int mode = 0);
} // namespace TextServices
