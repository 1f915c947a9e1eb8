/*
 * Reads the library's debug settings and appends lines to its logs, opening and closing the file
 * for each call.
 */
#include "reportstore/StatusLogs.h"

#include "platform/AppInfo.h"
#include "platform/CommonProcs.h"
#include "platform/Localisation.h"

#include <QFile>

using namespace Qt::StringLiterals;

namespace StatusLogs {

QString Setting(const QString &key)
{
    return CommonProcs::GetProfileString(AppInfo::InProgramFolder(u"lldbManager.ini"_s), u"debug"_s, key);
}

bool IsOn(const QString &key)
{
    // The comparison heeds case: "On" or "1" leaves the switch off.
    return Setting(key) == "on"_L1;
}

void Append(const QString &logName, const QString &line, const QString &header)
{
    QFile log(AppInfo::InProgramFolder(u"statuslogs/"_s + logName));
    if (!CommonProcs::CreateFolderPath(log.fileName(), true) || !log.open(QIODevice::Append))
        return;
    // Opening creates a missing file, so size 0 means that this is the first line.
    const QString start = log.size() == 0 && !header.isEmpty() ? header + u"\r\n"_s : QString();
    log.write(Localisation::TextToBytes(start + line + u"\r\n"_s));
}

} // namespace StatusLogs
