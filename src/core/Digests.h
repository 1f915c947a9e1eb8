#pragma once

#include <QString>

namespace CHashMD5 {
/// Of the text's UTF-16 bytes, in upper-case hexadecimal digits.
QString DigestStrToHexStr(const QString &text);
/// Of the file's bytes; empty when it cannot be read.
QString DigestFileToHexStr(const QString &path);
/// False also when either cannot be read.
bool HaveSameBytes(const QString &file, const QString &other);
} // namespace CHashMD5
