#pragma once

#include <QString>
#include <QtEndian>

/// Numbers and texts as all data files hold them: little-endian, each text behind its length.
namespace StoredBytes {
template <class Number> void AppendNumber(QByteArray &bytes, Number value)
{
    char stored[sizeof(Number)];
    qToLittleEndian(value, stored);
    bytes.append(stored, sizeof stored);
}

/// Appends the text in its stored form.
void AppendText(QByteArray &bytes, const QString &text);

/// These two move behind what they take; False, and no value, where the bytes end too early.
template <class Number> bool TakeNumber(const char *&at, const char *end, Number &value)
{
    if (end - at < qsizetype(sizeof(Number)))
        return false;
    value = qFromLittleEndian<Number>(at);
    at += sizeof(Number);
    return true;
}

bool TakeBytes(const char *&at, const char *end, QByteArrayView &text);
/// The text that was stored so.
QString ToText(QByteArrayView bytes);
} // namespace StoredBytes
