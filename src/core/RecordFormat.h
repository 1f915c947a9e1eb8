#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

/// The bytes of one record, as all record store files hold them.
namespace RecordFormat {
inline constexpr char Magic[] = "KVDS0000";

struct Field {
    QString Name;
    QString Value;
    double Time = 0; ///< of the last change, where several programs share the file
    bool Changed = false; ///< since the file was read or written
};
struct Record {
    QString Name;
    QList<Field> Fields;
};

/// Appends the record in its stored form.
void Write(QByteArray &bytes, const QString &name, const QList<Field> &fields);
inline void Write(QByteArray &bytes, const Record &record)
{
    Write(bytes, record.Name, record.Fields);
}
/// Reads the record at the position and moves behind it; False, and no move, when the
/// bytes are no whole record. Of a record read before, equal texts are used again.
bool Read(const QByteArray &bytes, qsizetype &position, Record &record);
/// Where the parts of a record stand.
struct Place {
    QByteArrayView Name;
    QByteArrayView FirstValue;
    QByteArrayView BehindName; ///< the stored rest
};
/// Tells where the record's parts stand and moves behind it; False, and no move, unless its
/// fields have the names of that other record, in the same order.
bool Skip(const QByteArray &bytes, qsizetype &position, Place &place, const Record &like);
} // namespace RecordFormat

Q_DECLARE_TYPEINFO(RecordFormat::Field, Q_RELOCATABLE_TYPE);
