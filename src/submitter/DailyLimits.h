#pragma once

#include <QString>

class CSubmitterRecords;

/// Engines take only so many pages of a site a day, and some punish a site that comes back too soon.
namespace DailyLimits {
/// Where the pending pages would break a limit, asks the user, and holds back the last of them
/// unless the user insists. False when the user cancels.
bool CHECKTOOMANYSUBMISSIONS(CSubmitterRecords &records, const QString &domain);
} // namespace DailyLimits
