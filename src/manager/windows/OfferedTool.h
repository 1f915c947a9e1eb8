#pragma once

#include "core/windows/MainFormHost.h"

#include <QIcon>
#include <QMap>

/// What the main window, which lies above, tells the mission manager of a tool that is there.
struct OfferedTool {
    QIcon Picture;
    /// Hands a web page to a new window of the tool; null when it takes none.
    void (*OpenPage)(const QString &path) = nullptr;
};

/// Missions of other kinds are not listed. MissionType::Any has the picture for all kinds.
using OfferedTools = QMap<MissionType, OfferedTool>;
