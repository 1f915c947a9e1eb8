#pragma once

namespace GlobalModule {
/// For the submissions that this unattended run has left: its command line runs once more tomorrow.
void CreateNewSchedulerEvent();
} // namespace GlobalModule
