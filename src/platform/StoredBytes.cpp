#include "platform/StoredBytes.h"

#include "platform/Localisation.h"

namespace {
constexpr quint16 LongText = 0xFFFF;

void AppendBytes(QByteArray &bytes, const QByteArray &text)
{
    if (text.size() < LongText) {
        StoredBytes::AppendNumber(bytes, quint16(text.size()));
    } else {
        StoredBytes::AppendNumber(bytes, LongText);
        StoredBytes::AppendNumber(bytes, quint32(text.size()));
    }
    bytes.append(text);
}
} // namespace

/// Narrows the text straight into the buffer; what needs more care is done again.
void StoredBytes::AppendText(QByteArray &bytes, const QString &text)
{
    const qsizetype length = text.size();
    if (length < LongText) {
        const qsizetype start = bytes.size();
        bytes.resize(start + 2 + length);
        char *to = bytes.data() + start;
        qToLittleEndian(quint16(length), to);
        to += 2;
        const char16_t *from = reinterpret_cast<const char16_t *>(text.constData());
        unsigned special = 0;
        for (qsizetype i = 0; i < length; ++i) {
            const unsigned c = from[i];
            special |= unsigned(c > 0xFF) | unsigned((c & 0xE0) == 0x80) | unsigned(c == u'%');
            to[i] = char(c);
        }
        if (!special)
            return;
        bytes.resize(start);
    }
    AppendBytes(bytes, Localisation::TextToBytes(Localisation::EncodeStoredText(text)));
}

bool StoredBytes::TakeBytes(const char *&at, const char *end, QByteArrayView &text)
{
    quint16 shortLength = 0;
    if (!TakeNumber(at, end, shortLength))
        return false;
    quint32 length = shortLength;
    if (shortLength == LongText && !TakeNumber(at, end, length))
        return false;
    if (end - at < qint64(length))
        return false;
    text = QByteArrayView(at, qsizetype(length));
    at += length;
    return true;
}

QString StoredBytes::ToText(QByteArrayView bytes)
{
    unsigned special = 0;
    for (const char c : bytes)
        special |= unsigned((quint8(c) & 0xE0) == 0x80) | unsigned(c == '%');
    if (!special)
        return QString::fromLatin1(bytes);
    return Localisation::DecodeStoredText(Localisation::BytesToText(bytes));
}
