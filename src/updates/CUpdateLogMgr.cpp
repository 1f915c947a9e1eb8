/*
 * Keeps the update log as a text file in the program folder, where LogEvent appends each event and
 * writes the date first if the log does not have it yet.
 */
#include "updates/CUpdateLogMgr.h"

#include "core/CFile.h"
#include "platform/AppInfo.h"
#include "platform/CommonModule.h"
#include "platform/DateFormat.h"
#include "platform/DateValue.h"
#include "platform/FailSafe.h"

using namespace Qt::StringLiterals;

QString CUpdateLogMgr::FileName()
{
    return AppInfo::InProgramFolder(u"ProductUpdate.log"_s);
}

QString CUpdateLogMgr::ReadAll()
{
    CFile log;
    return log.OpenFile(FileName(), CFile::ReadWriteBytes) ? log.ReadFile() : QString();
}

void CUpdateLogMgr::Clear()
{
    CommonModule::RemoveFile(FileName());
}

void CUpdateLogMgr::LogEvent(const QString &sEvent)
{
    // No update fails because its log does.
    FailSafe::Quietly([&] {
        const QString lineEnd = u"\r\n"_s;
        // Read before the file is opened for appending. An unreadable log counts as empty, so the
        // date is simply written again.
        const QString logged = ReadAll();
        const QString today = Dates::Format(Dates::Today(), u"General Date"_s);
        CFile log;
        log.OpenFile(FileName(), CFile::AppendText);
        // A whole line: the first of January is the end of the first of November.
        if (!QString(lineEnd + logged).contains(lineEnd + today + lineEnd)) {
            // Sets a new day apart from the one before; an empty log starts with the date itself.
            if (!logged.isEmpty())
                log.WriteLine(lineEnd);
            log.WriteLine(today);
        }
        log.WriteLine(sEvent);
        log.CloseFile();
    });
}
