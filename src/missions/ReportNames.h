#pragma once

#include "missions/MissionDataType.h"

/// Names of report files, and the dates that they and their texts carry. Writers, menus,
/// archives and uploads find each other's files through these names only.
namespace MissionModule {
QString CREATEMENUFILENAME(int missionId);
/// "Trend-12.htm" for the kind "Trend".
QString CREATEEXTRAREPORTNAME(const QString &kind, const MissionDataType &mission);
QString CREATEDETAILFILENAME(const MissionDataType &mission, const QString &name);
/// "archive_S20261226-Summary-12.htm"; without an extension the name ends with the dot.
QString FILENAMEFROMDATE(double date, const QString &prefix, const QString &extension, const QString &type,
                         const QString &baseName);
/// "20261226".
QString DATETOLONG(double date);

inline constexpr QStringView NoFileDate = u"00/00/0000";
/// The date text of an archive's name, else of the file's last change; NoFileDate when the
/// name is no archive's.
QString DATEFROMFILENAME(const QString &filename, const QString &folder);
/// The creation date as the report's footer prints it; empty without one.
QString EXTRACTREPORTDATETIME(const QString &path);
} // namespace MissionModule
