#pragma once

class QString;

namespace MissionModule {
/// A ranking or submitter mission beside the upload mission that runs it and is open; else empty.
QString OpenMissionWithUpload(const QString &upload);
/// After an upload mission was deleted: names those beside it that still run it, and publish nothing without
/// it.
void TellStillUploading(const QString &deleted);
/// The ranking and submitter missions beside a renamed upload mission go on running it. One that is open
/// stays as its window has it.
void FollowUploadMission(const QString &oldPath, const QString &newPath);
} // namespace MissionModule
