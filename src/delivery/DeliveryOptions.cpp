#include "delivery/DeliveryOptions.h"

#include "missions/MissionDataType.h"

DeliveryOptions DeliveryOptions::OfMission(const MissionDataType &mission)
{
    return {.UploadReports = mission.chkUploadReports == 1,
            .UploadMission = mission.txtUploadMissionFile,
            .UploadDate = mission.lblUploadDate,
            .UploadStatus = mission.lblUploadStatus,
            .SendEmail = mission.chkEmail == 1,
            .ZipAttachment = mission.chkZipAttachment == 1,
            .Email = EmailSettings::OfMission(mission),
            .EmailDate = mission.lblEmailDate,
            .EmailStatus = mission.lblEmailStatus};
}

void DeliveryOptions::PutInto(MissionDataType &mission) const
{
    mission.chkUploadReports = UploadReports;
    mission.txtUploadMissionFile = UploadMission;
    mission.lblUploadDate = UploadDate;
    mission.lblUploadStatus = UploadStatus;
    mission.chkEmail = SendEmail;
    mission.chkZipAttachment = ZipAttachment;
    Email.PutInto(mission);
    mission.lblEmailDate = EmailDate;
    mission.lblEmailStatus = EmailStatus;
}
