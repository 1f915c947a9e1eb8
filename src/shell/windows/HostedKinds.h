#pragma once

#include "shell/windows/MissionKinds.h"

/// The rows of the separately installed tools that are there.
QList<MissionKind> HostedKinds();
