#pragma once

#include "missions/windows/MissionPage.h"
#include "upload/UploadMission.h"
#include "upload/UploadProblem.h"

/// A page of the upload window.
class UploadPage : public MissionPage<UploadMission> {
public:
    /// Null when the field is on another page.
    virtual QWidget *ControlFor(UploadField /*field*/) const { return nullptr; }
};
