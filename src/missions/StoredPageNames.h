#pragma once

#include <QString>

class EngineClass;
struct MissionDataType;

/// Where the result pages of a search are kept. The run writes them and the results engine
/// reads them under these names.
namespace modRankora {
/// Without extension, as in "kw-search-0312-M5" for the 12th keyword of the third engine.
/// Makes the folder; empty, after a message, when it cannot be made.
QString GetLocalFilename(const EngineClass &search, const MissionDataType &mission);
} // namespace modRankora

namespace MissionModule {
QString EnsureHtmExtension(const QString &name);
/// The mission's results folder, or the one that it gets while none was chosen.
QString ResultsFolder(const MissionDataType &mission);
} // namespace MissionModule
