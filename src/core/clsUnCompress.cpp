#include "core/clsUnCompress.h"

#include "platform/CommonProcs.h"

#include <QFile>
#include <QtEndian>

#include <optional>

namespace {
constexpr QByteArrayView Magic("\x53\x5A\x44\x44\x88\xF0\x27\x33", 8);
constexpr char PlainMode = '\x41';
constexpr qsizetype HeaderSize = 14;
constexpr unsigned RingSize = 4096;

/// Nothing when the packed bytes end before the length that they promise.
std::optional<QByteArray> Expand(QByteArrayView packed)
{
    if (packed.size() < HeaderSize || packed[Magic.size()] != PlainMode)
        return std::nullopt;
    const qint64 length = qFromLittleEndian<quint32>(packed.data() + HeaderSize - 4);
    QByteArray ring(RingSize, ' ');
    unsigned writeAt = RingSize - 16;
    QByteArray expanded;
    const auto put = [&](char byte) {
        expanded.append(byte);
        ring[writeAt] = byte;
        writeAt = (writeAt + 1) % RingSize;
    };

    qsizetype at = HeaderSize;
    while (expanded.size() < length) {
        if (at >= packed.size())
            return std::nullopt;
        const unsigned control = quint8(packed[at++]);
        for (int item = 0; item < 8 && expanded.size() < length; ++item) {
            if (control & (1u << item)) {
                if (at >= packed.size())
                    return std::nullopt;
                put(packed[at++]);
                continue;
            }
            if (at + 1 >= packed.size())
                return std::nullopt;
            const unsigned low = quint8(packed[at]);
            const unsigned high = quint8(packed[at + 1]);
            at += 2;
            const unsigned from = low + 16 * (high & 0xF0);
            const unsigned count = (high & 0x0F) + 3;
            for (unsigned i = 0; i < count && expanded.size() < length; ++i)
                put(ring.at((from + i) % RingSize));
        }
    }
    return expanded;
}
} // namespace

bool clsUnCompress::LZUnCompress()
{
    m_length = 0;
    QFile source(CommonProcs::NormalizePath(CompressedFile));
    if (!source.open(QIODevice::ReadOnly))
        return false;
    const QByteArray bytes = source.readAll();
    if (source.error() != QFile::NoError)
        return false;
    const std::optional<QByteArray> expanded = bytes.startsWith(Magic) ? Expand(bytes) : bytes;
    if (!expanded)
        return false;
    if (!CommonProcs::ReplaceFile(ExtractToFile, *expanded).isEmpty())
        return false;
    m_length = expanded->size();
    return true;
}
