#pragma once

#include <QString>

/// ProductUpdate.log: the steps of all update checks, each day's below its date.
namespace CUpdateLogMgr {
QString FileName();
QString ReadAll();
void Clear();
void LogEvent(const QString &sEvent);
} // namespace CUpdateLogMgr
