#include "core/RecordFormat.h"

#include "platform/Localisation.h"

#include <QtEndian>

namespace {
constexpr quint16 LongText = 0xFFFF;
constexpr qsizetype BytesPerDimension = 8;

template <class Number> void AppendNumber(QByteArray &bytes, Number value)
{
    const Number stored = qToLittleEndian(value);
    bytes.append(reinterpret_cast<const char *>(&stored), sizeof stored);
}

template <class Number> bool TakeNumber(const char *&at, const char *end, Number &value)
{
    if (end - at < qsizetype(sizeof(Number)))
        return false;
    value = qFromLittleEndian<Number>(at);
    at += sizeof(Number);
    return true;
}

void AppendBytes(QByteArray &bytes, const QByteArray &text)
{
    if (text.size() < LongText) {
        AppendNumber(bytes, quint16(text.size()));
    } else {
        AppendNumber(bytes, LongText);
        AppendNumber(bytes, quint32(text.size()));
    }
    bytes.append(text);
}

/// Narrows the text straight into the buffer; what needs more care is done again.
void AppendText(QByteArray &bytes, const QString &text)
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
    AppendBytes(bytes, Localisation::TextToBytes(RecordFormat::EncodeStoredText(text)));
}

bool TakeBytes(const char *&at, const char *end, QByteArrayView &text)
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

/// A record's name and the number of its fields.
bool TakeHead(const char *&at, const char *end, QByteArrayView &name, qint32 &count)
{
    quint16 dimensions = 0;
    if (!TakeBytes(at, end, name) || !TakeNumber(at, end, count) || !TakeNumber(at, end, dimensions)
        || count < 0 || end - at < dimensions * BytesPerDimension)
        return false;
    at += dimensions * BytesPerDimension;
    return true;
}

QString ToText(QByteArrayView bytes)
{
    unsigned special = 0;
    for (const char c : bytes)
        special |= unsigned((quint8(c) & 0xE0) == 0x80) | unsigned(c == '%');
    if (!special)
        return QString::fromLatin1(bytes);
    return RecordFormat::DecodeStoredText(Localisation::BytesToText(bytes));
}

bool IsSameAscii(QByteArrayView bytes, const QString &text)
{
    if (bytes.size() != text.size())
        return false;
    const char16_t *other = reinterpret_cast<const char16_t *>(text.constData());
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        if (quint8(bytes[i]) >= 0x80 || bytes[i] == '%' || char16_t(bytes[i]) != other[i])
            return false;
    }
    return true;
}
} // namespace

void RecordFormat::Write(QByteArray &bytes, const QString &name, const QList<Field> &fields)
{
    AppendText(bytes, name);
    const qint32 count = qint32(fields.size());
    const qsizetype head = bytes.size();
    bytes.resize(head + 14);
    char *at = bytes.data() + head;
    qToLittleEndian(count, at);
    qToLittleEndian(quint16(1), at + 4); // the fields as an array: one dimension, from 1
    qToLittleEndian(count, at + 6);
    qToLittleEndian(qint32(1), at + 10);
    for (const Field &field : fields) {
        AppendText(bytes, field.Name);
        AppendText(bytes, field.Value);
    }
}

bool RecordFormat::Read(const QByteArray &bytes, qsizetype &position, Record &record)
{
    const char *at = bytes.constData() + position;
    const char *const end = bytes.constData() + bytes.size();
    QByteArrayView name;
    qint32 count = 0;
    if (!TakeHead(at, end, name, count))
        return false;
    record.Name = ToText(name);
    if (record.Fields.size() > count)
        record.Fields.resize(count);
    for (qint32 i = 0; i < count; ++i) {
        QByteArrayView value;
        if (!TakeBytes(at, end, name) || !TakeBytes(at, end, value))
            return false;
        if (i == record.Fields.size()) {
            record.Fields.append({ToText(name), ToText(value)});
            continue;
        }
        Field &field = record.Fields[i];
        if (!IsSameAscii(name, field.Name))
            field.Name = ToText(name);
        field.Value = ToText(value);
        field.Time = 0;
        field.Changed = false;
    }
    position = at - bytes.constData();
    return true;
}

bool RecordFormat::Skip(const QByteArray &bytes, qsizetype &position, QString &name, const Record &like)
{
    const char *at = bytes.constData() + position;
    const char *const end = bytes.constData() + bytes.size();
    QByteArrayView recordName;
    qint32 count = 0;
    if (!TakeHead(at, end, recordName, count) || count != like.Fields.size())
        return false;
    for (const Field &field : like.Fields) {
        QByteArrayView text;
        if (!TakeBytes(at, end, text) || !IsSameAscii(text, field.Name) || !TakeBytes(at, end, text))
            return false;
    }
    name = ToText(recordName);
    position = at - bytes.constData();
    return true;
}
