#include "core/RecordFormat.h"

#include "platform/StoredBytes.h"

#include <QtEndian>

using namespace StoredBytes;

namespace {
constexpr qsizetype BytesPerDimension = 8;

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
        if (!IsSameAscii(value, field.Value))
            field.Value = ToText(value);
        field.Time = 0;
        field.Changed = false;
    }
    position = at - bytes.constData();
    return true;
}

bool RecordFormat::Skip(const QByteArray &bytes, qsizetype &position, Place &place, const Record &like)
{
    const char *at = bytes.constData() + position;
    const char *const end = bytes.constData() + bytes.size();
    qint32 count = 0;
    if (!TakeHead(at, end, place.Name, count) || count != like.Fields.size())
        return false;
    place.FirstValue = {};
    for (const Field &field : like.Fields) {
        QByteArrayView text;
        if (!TakeBytes(at, end, text) || !IsSameAscii(text, field.Name) || !TakeBytes(at, end, text))
            return false;
        if (&field == &like.Fields.first())
            place.FirstValue = text;
    }
    place.BehindName = QByteArrayView(place.Name.end(), at - place.Name.end());
    position = at - bytes.constData();
    return true;
}
