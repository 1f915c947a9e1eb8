#pragma once

class QString;

namespace MissionModule {
/// The ranking and submitter missions beside a renamed upload mission go on running it. One that is open
/// stays as its window has it.
void FollowUploadMission(const QString &oldPath, const QString &newPath);
} // namespace MissionModule
