#pragma once

#include "platform/Localisation.h"

#include <QByteArray>
#include <QList>
#include <QString>

/// The bytes of one record, as all record store files hold them.
namespace RecordFormat {
inline constexpr char Magic[] = "KVDS0000";

struct Field {
    QString Name;
    QString Value;
};
struct Record {
    QString Name;
    QList<Field> Fields;
};

/// Appends the record in its stored form.
void Write(QByteArray &bytes, const Record &record);
/// Reads the record at the position and moves behind it; False, and no move, when the
/// bytes are no whole record.
bool Read(const QByteArray &bytes, qsizetype &position, Record &record);

using Localisation::DecodeStoredText;
using Localisation::EncodeStoredText;
}
