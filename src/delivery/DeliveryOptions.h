#pragma once

#include "missions/EmailSettings.h"

/// What a mission of either kind does with its reports after a run, and how that went last time.
struct DeliveryOptions {
    bool UploadReports = false;
    QString UploadMission; ///< the file
    QString UploadDate;
    QString UploadStatus;

    bool SendEmail = false;
    bool ZipAttachment = false;
    EmailSettings Email;
    QString EmailDate;
    QString EmailStatus;

    static DeliveryOptions OfMission(const MissionDataType &mission);
    void PutInto(MissionDataType &mission) const;

    friend bool operator==(const DeliveryOptions &, const DeliveryOptions &) = default;
};
