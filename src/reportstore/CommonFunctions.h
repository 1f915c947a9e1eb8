#pragma once

#include <QString>

class Meta;

/// Settings of an export, and the names by which the store knows reports.
namespace CommonFunctions {
/// What a key reads that is absent and has no default.
inline const QString AbsentKey = QStringLiteral("error");
inline const QString ExportSection = QStringLiteral("Export1");

/// The exporter's settings files are ANSI, unlike ours.
QString GetKeyValue(const QString &file, const QString &section, const QString &key,
                    const QString &defaultText = AbsentKey);
void WriteNewKeyValue(const QString &file, const QString &section, const QString &key, const QString &value);
/// `relax`: the file comes back from the exporter, without the log-in of the request.
bool isValidConfigFile(const QString &file, bool relax);

/// Only the ASCII letters and digits.
QString CleanGuid(QString text);
/// Single separators, and the spelling that the disk has.
QString CleanPath(QString path);
bool isDoubleByteCharSet(const QString &characterSet);

/// The databases ignore letter case, the server does not: a checksum in front keeps its GUIDs apart.
QString MakeInternalReportGuid(const QString &serverGuid);
QString StripInternalReportGuidPrefix(const QString &internalGuid);
/// The name of the link to a report's rows.
QString getDataMDBBaseName(const Meta &meta);
} // namespace CommonFunctions

namespace BucketFunctions {
bool isValidPeriodType(const QString &periodType);
}
