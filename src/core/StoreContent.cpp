#include "core/StoreContent.h"

#include "platform/Localisation.h"
#include "platform/StoredBytes.h"

#include <QFile>
#include <QtEndian>

#include <algorithm>

using RecordFormat::Field;
using RecordFormat::Record;

namespace {
constexpr QByteArrayView TimesMarker("RKX2FILETIMESTAMP");
constexpr qsizetype TimeSize = 8;
constexpr qsizetype HeaderSize = 12;
/// Larger records cost too much to be read again and again.
constexpr qsizetype MostPackedFields = 32;
/// A large store is written in pieces: fresh memory for all of it costs more than the writing.
constexpr qsizetype PieceSize = 256 * 1024;
constexpr qsizetype TrailerSize = TimesMarker.size() + TimeSize;

/// Fields in the order of their names; of equal names the last one holds. False when
/// they were so already.
bool SortFields(QList<Field> &fields, const NameOrder &order)
{
    const auto outOfOrder = [&order](const Field &a, const Field &b) {
        return order.Compare(a.Name, b.Name) >= 0;
    };
    if (std::adjacent_find(fields.cbegin(), fields.cend(), outOfOrder) == fields.cend())
        return false;
    std::stable_sort(fields.begin(), fields.end(),
                     [&order](const Field &a, const Field &b) { return order(a.Name, b.Name); });
    QList<Field> single;
    for (Field &field : fields) {
        if (!single.isEmpty() && order.Compare(single.constLast().Name, field.Name) == 0)
            single.last() = std::move(field);
        else
            single.append(std::move(field));
    }
    fields = std::move(single);
    return true;
}

/// 0 for bytes that end without one.
double SaveTimeOf(QByteArrayView bytes)
{
    if (bytes.size() < HeaderSize + TrailerSize
        || bytes.last(TrailerSize).first(TimesMarker.size()) != TimesMarker)
        return 0;
    return qFromLittleEndian<double>(bytes.last(TimeSize).data());
}
} // namespace

int NameOrder::Compare(const QString &a, const QString &b) const
{
    return TextServices::CompareText(a, b, CaseSensitive ? 0 : 1);
}

FieldPlace FindPlace(const QList<Field> &fields, const QString &name, const NameOrder &order)
{
    const auto at = std::lower_bound(
        fields.cbegin(), fields.cend(), name,
        [&order](const Field &field, const QString &text) { return order(field.Name, text); });
    return {at - fields.cbegin(), at != fields.cend() && order.Compare(at->Name, name) == 0};
}

double ReadSaveTime(const QString &path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)
        || !file.seek(qMax<qint64>(0, file.size() - HeaderSize - TrailerSize)))
        return 0;
    return SaveTimeOf(file.readAll());
}

StoreContent::ReadResult StoreContent::Read(const QString &path, bool withTimes)
{
    Clear();
    QFile file(path);
    if (!file.exists())
        return ReadResult::Missing;
    if (file.open(QIODevice::ReadOnly))
        m_bytes = file.readAll();
    if (file.error() != QFile::NoError) {
        ReadError = file.errorString();
        return ReadResult::Unreadable;
    }

    FileOrder order;
    qsizetype position = 0;
    if (!Parse(order, position)) {
        Clear();
        return ReadResult::Foreign;
    }
    if (withTimes) {
        SaveTime = SaveTimeOf(m_bytes);
        // With a name twice the times cannot be told apart.
        if (SaveTime != 0 && order.size() == Records.size())
            ParseTimes(order, position);
    }
    for (Entry *entry : order) {
        if (!entry->IsPacked())
            SortFields(entry->m_fields, Records.key_comp());
    }
    return ReadResult::Good;
}

bool StoreContent::Parse(FileOrder &order, qsizetype &position)
{
    if (m_bytes.size() < HeaderSize || !m_bytes.startsWith(RecordFormat::Magic))
        return false;
    const qint32 count = qFromLittleEndian<qint32>(m_bytes.constData() + HeaderSize - 4);
    position = HeaderSize;
    for (qint32 i = 0; i < count; ++i) {
        QString name;
        RecordFormat::Place place;
        Entry entry;
        const qsizetype begin = position;
        const bool small = !m_usual.Fields.isEmpty() && m_usual.Fields.size() <= MostPackedFields;
        if (small && RecordFormat::Skip(m_bytes, position, place, m_usual)) {
            name = StoredBytes::ToText(place.Name);
            entry.m_begin = begin;
            entry.m_end = position;
            entry.m_count = m_usual.Fields.size();
        } else {
            Record record = m_usual;
            if (!RecordFormat::Read(m_bytes, position, record))
                return false;
            name = record.Name;
            entry.m_fields = record.Fields;
            entry.m_count = record.Fields.size();
            // Records that follow its example are in order only when it is.
            if (!SortFields(record.Fields, Records.key_comp()))
                m_usual = std::move(record);
        }
        const auto at = Records.insert_or_assign(Records.end(), std::move(name), std::move(entry));
        order.push_back(&at->second);
    }
    return count >= 0;
}

void StoreContent::ParseTimes(const FileOrder &order, qsizetype position) const
{
    qsizetype times = 0;
    for (const Entry *entry : order)
        times += 1 + entry->m_count;
    if (m_bytes.size() - position != times * TimeSize + TrailerSize)
        return;
    for (Entry *entry : order) {
        entry->Time = qFromLittleEndian<double>(m_bytes.constData() + position);
        entry->m_times = position;
        if (!entry->IsPacked())
            ReadFieldTimes(entry->m_fields, position);
        position += (1 + entry->m_count) * TimeSize;
    }
}

void StoreContent::ReadFieldTimes(QList<Field> &fields, qsizetype times) const
{
    const char *at = m_bytes.constData() + times;
    for (Field &field : fields)
        field.Time = qFromLittleEndian<double>(at += TimeSize);
}

const QList<Field> &StoreContent::Fields(const Entry &entry) const
{
    if (!entry.IsPacked())
        return entry.m_fields;
    if (m_readFrom != entry.m_begin) {
        qsizetype position = entry.m_begin;
        RecordFormat::Read(m_bytes, position, m_read);
        m_readFrom = entry.m_begin;
    }
    return m_read.Fields;
}

QList<Field> &StoreContent::FieldsToChange(Entry &entry) const
{
    if (entry.IsPacked()) {
        entry.m_fields = Fields(entry);
        entry.m_begin = -1;
        if (entry.m_times >= 0)
            ReadFieldTimes(entry.m_fields, entry.m_times);
    }
    return entry.m_fields;
}

bool StoreContent::Write(QIODevice &file, double saveTime) const
{
    QByteArray piece(RecordFormat::Magic);
    const auto flush = [&] {
        const bool written = file.write(piece.constData(), piece.size()) == piece.size();
        piece.resize(0);
        return written;
    };
    StoredBytes::AppendNumber(piece, qint32(Records.size()));
    for (const auto &[name, entry] : Records) {
        if (entry.IsPacked())
            piece.append(m_bytes.constData() + entry.m_begin, entry.m_end - entry.m_begin);
        else
            RecordFormat::Write(piece, name, entry.m_fields);
        if (piece.size() >= PieceSize && !flush())
            return false;
    }
    if (saveTime == 0)
        return flush();
    for (const auto &[name, entry] : Records) {
        AppendTimes(piece, entry);
        if (piece.size() >= PieceSize && !flush())
            return false;
    }
    piece.append(TimesMarker);
    StoredBytes::AppendNumber(piece, saveTime);
    return flush();
}

void StoreContent::AppendTimes(QByteArray &bytes, const Entry &entry) const
{
    if (!entry.IsPacked()) {
        StoredBytes::AppendNumber(bytes, entry.Time);
        for (const Field &field : entry.m_fields)
            StoredBytes::AppendNumber(bytes, field.Time);
    } else if (entry.m_times >= 0) {
        bytes.append(m_bytes.constData() + entry.m_times, (1 + entry.m_count) * TimeSize);
    } else {
        bytes.append((1 + entry.m_count) * TimeSize, '\0');
    }
}

void StoreContent::Clear()
{
    Records.clear();
    SaveTime = 0;
    ReadError.clear();
    m_bytes.clear();
    m_usual = {};
    m_readFrom = -1;
}
