#pragma once

#include "core/RecordFormat.h"

#include <map>
#include <vector>

class QIODevice;

/// The order of names in a record store.
struct NameOrder {
    bool CaseSensitive = false;

    int Compare(const QString &a, const QString &b) const;
    bool operator()(const QString &a, const QString &b) const { return Compare(a, b) < 0; }
};

/// Where a field stands, or belongs.
struct FieldPlace {
    qsizetype Index = 0;
    bool Found = false;
};
FieldPlace FindPlace(const QList<RecordFormat::Field> &fields, const QString &name, const NameOrder &order);

/// The records of a store and their file form. Most records are never changed: their
/// fields stay in the file's bytes, are read when somebody asks, and go back as they are.
class StoreContent {
public:
    class Entry {
    public:
        double Time = 0; ///< of the last change, where several programs share the file
        bool Added = false; ///< since the file was read or written
        bool HasChanges = false; ///< among its fields, since then
        bool IsPacked() const { return m_begin >= 0; }

    private:
        friend class StoreContent;
        QList<RecordFormat::Field> m_fields;
        qsizetype m_begin = -1; ///< its place in the bytes while packed
        qsizetype m_end = 0;
        qsizetype m_times = -1; ///< place of its change times
        qsizetype m_count = 0; ///< of its fields in the file
    };
    using Entries = std::map<QString, Entry, NameOrder>;

    enum class ReadResult { Missing, Unreadable, Foreign, Good };

    explicit StoreContent(NameOrder order = {})
        : Records(order)
    {
    }

    ReadResult Read(const QString &path, bool withTimes);
    /// With a save time (0: none) the change times follow the records. False when the file fails.
    bool Write(QIODevice &file, double saveTime) const;
    /// For reading, until the fields of another record are asked for.
    const QList<RecordFormat::Field> &Fields(const Entry &entry) const;
    QList<RecordFormat::Field> &FieldsToChange(Entry &entry) const;
    void Clear();

    Entries Records;
    double SaveTime = 0; ///< of the file that was read; 0: it has none
    QString ReadError;

private:
    /// The entries in the order of the file.
    using FileOrder = std::vector<Entry *>;
    bool Parse(FileOrder &order, qsizetype &position);
    void ParseTimes(const FileOrder &order, qsizetype position) const;
    void ReadFieldTimes(QList<RecordFormat::Field> &fields, qsizetype times) const;
    void AppendTimes(QByteArray &bytes, const Entry &entry) const;

    QByteArray m_bytes;
    RecordFormat::Record m_usual; ///< packed records have its field names
    mutable RecordFormat::Record m_read; ///< the packed record last asked for
    mutable qsizetype m_readFrom = -1;
};

/// The save time at the end of a store's file; 0 without one.
double ReadSaveTime(const QString &path);
