#pragma once

#include <QString>

class EngineClass;
struct MissionDataType;

/// What users and the maker are told when a search failed or an engine's records cannot be
/// found in its pages.
namespace FormatErrors {

/// Links the engine's entry in the mission to the error in the detail report, once a keyword.
void AddDetailErrorLink(MissionDataType &mission, const EngineClass &job, const QString &detailReport);

/// `hasListings`: some pages came before it failed.
QString SearchFailed(const EngineClass &job, bool hasListings);

enum Marker { RecordBegin, RecordEnd, Site };
/// Reports the missing marker; the answer is the HTML that stands in place of the records.
QString ReportMissingMarker(const MissionDataType &mission, const EngineClass &job, Marker marker);

/// Names a search in reports to the maker.
QString SearchLabel(const EngineClass &job);
} // namespace FormatErrors
